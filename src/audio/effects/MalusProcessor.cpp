#include "audio/effects/MalusProcessor.h"

#include <algorithm>
#include <array>
#include <exception>

#include "audio/effects/MalusMixer.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "gameplay/DeterministicDraw.h"

namespace tovrik {

namespace {
constexpr int FirstPriority = 0, LastPriority = 2;
}

AudioSamplesRef MalusProcessor::Process(const AudioSamplesRef& clean, std::span<const MalusApplied> maluses, int seed,
                                        int playerRank, Effect* effect) {
    if (!clean || clean->IsEmpty() || maluses.empty()) return clean;
    AudioSamplesRef take = clean;
    for (int priority = FirstPriority; priority <= LastPriority; ++priority) {
        for (std::size_t i = 0; i < maluses.size(); ++i) {
            MalusType type = maluses[i].type;
            if (Priority(type) != priority || MalusMixer::Handles(type) || IsBlendedBeforeScoring(type)) continue;
            try {  // the roll belongs to the place in the list, not to the order of rendering
                take = effect(take, type, DeterministicDraw::Chance(seed, playerRank, static_cast<int>(i)));
            } catch (const std::exception& failure) {
                Log::Error(
                    Format("[Malus] {0} a echoue sur cette prise : elle est diffusee sans cet effet.", ToString(type)));
                Log::Error(failure.what());
            }
        }
    }
    return take;
}

float MalusProcessor::RollFor(std::span<const MalusApplied> maluses, MalusType type, int seed, int playerRank) {
    auto found = std::ranges::find(maluses, type, &MalusApplied::type);
    if (found == maluses.end()) return -1;
    return DeterministicDraw::Chance(seed, playerRank, static_cast<int>(found - maluses.begin()));
}

int MalusProcessor::Priority(MalusType type) {
    return type == MalusType::Autotune ? FirstPriority : type == MalusType::Screamer ? LastPriority : 1;
}

std::string_view MalusProcessor::DisplayName(MalusType type) {
    constexpr std::array<std::string_view, 16> names = {
        "",       "SATURATION", "PITCH SHIFT", "CUTOUTS", "ECHO",      "PARTIAL MUTE", "BITCRUSH", "CRAP",
        "TREMOR", "SWAP",       "AUTOTUNE",    "REVERB",  "POSSESSED", "SCREAMER",     "BANSHEE",  "WITCH"};
    auto number = static_cast<std::size_t>(type);
    return number < names.size() ? names[number] : "";
}

}  // namespace tovrik
