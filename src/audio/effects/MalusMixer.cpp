#include "audio/effects/MalusMixer.h"

#include <string>

#include "audio/effects/MalusSettings.h"
#include "engine/base/Log.h"
#include "engine/sound/AudioMixer.h"

namespace tovrik {

namespace {

void SetParameter(std::string_view name, float value) {
    if (AudioMixer::SetValue(name, value)) return;
    Log::Warning("[Malus] Parametre '" + std::string(name) +
                 "' non expose par le mixer : l'effet ne sera pas entendu. A exposer dans la fenetre Audio Mixer.");
}

}  // namespace

bool MalusMixer::Handles(MalusType type) {
    return type == MalusType::Saturation && !MalusSettings::Current().saturationOffline;
}

void MalusMixer::Apply(std::span<const MalusApplied> maluses) {
    Clear();
    for (const MalusApplied& malus : maluses) {
        if (!Handles(malus.type)) continue;
        SetParameter(SaturationParameter, MalusSettings::Current().saturationAmount);
        SetParameter(GainParameter, MalusSettings::Current().SaturationGainDecibels());
    }
}

void MalusMixer::Clear() {
    SetParameter(SaturationParameter, 0);
    SetParameter(GainParameter, 0);
}

}  // namespace tovrik
