#include "audio/effects/MalusSettings.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Resources.h"

namespace tovrik {

namespace {
std::optional<MalusSettings> current;
}

const MalusSettings& MalusSettings::Current() {
    if (current) return *current;
    if (std::optional<std::string> text = Resources::Text(ResourcePath)) {
        std::string error;
        current = FromJsonText<MalusSettings>(*text, &error);
        if (!current) Log::Error("[Malus] MalusSettings illisible, valeurs par defaut : " + error);
    }
    if (!current) current.emplace().name = "MalusSettings (defaut)";
    return *current;
}

void MalusSettings::SetCurrent(MalusSettings settings) { current = std::move(settings); }
void MalusSettings::ResetState() { current.reset(); }

float MalusSettings::DivisorFor(MalusType type) const {
    switch (type) {
        case MalusType::Saturation: return saturationDivisor;
        case MalusType::PitchShift: return pitchShiftDivisor;
        case MalusType::Cutouts: return cutoutsDivisor;
        case MalusType::Echo: return echoDivisor;
        case MalusType::PartialMute: return partialMuteDivisor;
        case MalusType::BitCrush: return bitCrushDivisor;
        case MalusType::Crap: return crapDivisor;
        case MalusType::Tremor: return tremorDivisor;
        case MalusType::Swap: return swapDivisor;
        case MalusType::Autotune: return autotuneDivisor;
        case MalusType::Reverb: return reverbDivisor;
        case MalusType::Possessed: return possessedDivisor;
        case MalusType::Screamer: return screamerDivisor;
        case MalusType::Banshee: return bansheeDivisor;
        case MalusType::WitchCackle: return witchCackleDivisor;
        case MalusType::None: break;
    }
    return 1;
}

float MalusSettings::ImposedScoreFor(MalusType type) const {
    auto found = std::ranges::find(imposedScores, static_cast<int>(type), &ImposedScore::type);
    return found == imposedScores.end() ? -1 : std::max(found->score, 0.0f);
}

float MalusSettings::SaturationGainDecibels() const { return 20 * std::log10(std::max(saturationGain, 0.01f)); }

const std::vector<AudioClipRef>& MalusSettings::ClipList::Get(const std::vector<std::string>& paths,
                                                              const std::string& folder) {
    if (isLoaded) return clips;
    isLoaded = true;
    bool useFolder = paths.empty() && !folder.empty();
    for (const std::string& path :
         useFolder ? Resources::All(folder, {".wav", ".ogg", ".mp3", ".opus", ".flac"}) : paths)
        if (AudioClipRef clip = LoadAudioClip(path)) clips.push_back(std::move(clip));
    return clips;
}

}  // namespace tovrik
