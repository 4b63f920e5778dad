// Renders a take with all its penalties, one on top of the other, alike on every device.
#pragma once
#include <span>
#include <string_view>

#include "audio/AudioSamples.h"
#include "audio/effects/MalusEffects.h"
#include "gameplay/MalusType.h"

namespace tovrik {

class MalusProcessor {
public:
    using Effect = AudioSamplesRef(const AudioSamplesRef& take, MalusType type, float roll);

    // What the stage plays. An effect that fails is logged and left out. Those that the mixer plays live, and those
    // mixed into the take before it was scored, are not rendered again.
    static AudioSamplesRef Process(const AudioSamplesRef& clean, std::span<const MalusApplied> maluses, int seed,
                                   int playerRank, Effect* effect = &MalusEffects::Apply);

    // The roll that Process gives the first penalty of that type; -1 when there is none.
    static float RollFor(std::span<const MalusApplied> maluses, MalusType type, int seed, int playerRank);

    static int Priority(MalusType type);  // lower ones are applied first
    static bool IsBlendedBeforeScoring(MalusType type) { return type == MalusType::WitchCackle; }
    static std::string_view DisplayName(MalusType type);  // for log lines; empty for unknown types
};

}  // namespace tovrik
