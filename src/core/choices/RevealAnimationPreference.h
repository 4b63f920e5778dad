// What the player's character does when their take is revealed.
#pragma once
#include "core/choices/CosmeticPreference.h"
#include "core/choices/RevealAnimationCatalog.h"

namespace tovrik {

class RevealAnimationPreference : public CosmeticPreference<RevealAnimationPreference, RevealAnimationCatalog> {
public:
    static constexpr const char *Key = "tovrik.reveal", *Tag = "Reveal", *Kind = "animation";
};

}  // namespace tovrik
