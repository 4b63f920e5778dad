// The reveal animations the player has already seen in their picker.
#pragma once
#include "core/choices/RevealAnimationCatalog.h"
#include "core/choices/SeenMarks.h"

namespace tovrik {

class RevealAnimationsSeen : public SeenMarks<RevealAnimationsSeen, RevealAnimationCatalog> {
public:
    static constexpr const char* Key = "tovrik.reveal.seen";
};

}  // namespace tovrik
