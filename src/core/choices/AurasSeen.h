// The auras the player has already seen in their picker.
#pragma once
#include "core/choices/AuraCatalog.h"
#include "core/choices/SeenMarks.h"

namespace tovrik {

class AurasSeen : public SeenMarks<AurasSeen, AuraCatalog> {
public:
    static constexpr const char* Key = "tovrik.aura.seen";
};

}  // namespace tovrik
