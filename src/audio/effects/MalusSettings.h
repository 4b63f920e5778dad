// Every tunable of the penalties: what their effects sound like and how much each weighs on the score. Read once from
// the resource "MalusSettings"; a field that the file leaves out keeps the value below. Main thread only.
#pragma once
#include <string>
#include <vector>

#include "audio/effects/MusicalScale.h"
#include "engine/sound/AudioClip.h"
#include "gameplay/MalusType.h"

namespace tovrik {

class MalusSettings {
public:
    static constexpr const char* ResourcePath = "MalusSettings";
    static const MalusSettings& Current();
    static void SetCurrent(MalusSettings settings);
    static void ResetState();  // the next use reads the resource again

    float DivisorFor(MalusType type) const;       // of the score; 1 for unknown types
    float ImposedScoreFor(MalusType type) const;  // in place of the computed one; -1 when the type imposes none

    MusicalScale AutotuneScale() const { return static_cast<MusicalScale>(autotuneScale); }
    float SaturationGainDecibels() const;

    // The clips named below, else all of the folder in ordinal order. Loaded on first use and kept.
    const std::vector<AudioClipRef>& CrapSounds() const { return crapClips.Get(crapSounds, crapSoundsFolder); }
    const std::vector<AudioClipRef>& WitchCackles() const { return cackleClips.Get(witchCackles, witchCacklesFolder); }
    const std::vector<AudioClipRef>& Screams() const { return screamClips.Get(screams, screamsFolder); }

    std::string name = "MalusSettings";

    // Saturation is played live by the mixer when `saturationOffline` is off.
    float saturationAmount = 1, saturationGain = 1;
    bool saturationOffline = true;
    float saturationDrive = 40, saturationFold = 0.2f;
    int saturationBits = 6, saturationDownsample = 1;
    float saturationBrightness = 0.5f, saturationLoudness = 0.3f;

    float saturationDivisor = 1.6f, pitchShiftDivisor = 1.6f, cutoutsDivisor = 2, echoDivisor = 1.4f;
    float partialMuteDivisor = 2, bitCrushDivisor = 1.6f, crapDivisor = 1, tremorDivisor = 1.5f, swapDivisor = 1;
    float autotuneDivisor = 1.3f, reverbDivisor = 1.5f, possessedDivisor = 1.5f, screamerDivisor = 1.3f;
    float bansheeDivisor = 1.5f, witchCackleDivisor = 1;

    float tremorRateHz = 7, tremorDepth = 0.25f;  // Banshee's too
    float reverbWet = 0.6f, reverbSeconds = 2.2f;

    int autotuneRootNote = 0;  // C
    int autotuneScale = static_cast<int>(MusicalScale::MinorTriad);
    float autotuneStrength = 1, autotuneRetuneMs = 0, autotuneGrip = 0.8f;
    float autotuneReverbWet = 0.22f, autotuneReverbSeconds = 0.9f;
    bool logAutotuneDetail = false;

    struct ImposedScore {
        int type = static_cast<int>(MalusType::None);
        float score = 1;
        template <class F> void Fields(F& f) {
            f("type", type);
            f("score", score);
        }
    };
    std::vector<ImposedScore> imposedScores;

    std::vector<std::string> crapSounds;  // resource paths, as are the other lists
    std::string crapSoundsFolder = "Audio/Crap";

    float possessedPitch = 0.7f, possessedSwellSeconds = 1.2f, possessedSwellWet = 0.65f;
    float bansheeStartRate = 0.9f, bansheeEndRate = 1.9f;

    std::vector<std::string> witchCackles;
    std::string witchCacklesFolder = "Audio/Halloween/Crackles";
    int witchCackleCount = 2;
    float witchDuck = 0.2f;

    std::vector<std::string> screams;
    std::string screamsFolder = "Audio/Halloween/Screams";
    float screamLoudness = 0.3f;

    template <class F> void Fields(F& f) {
        f("saturationAmount", saturationAmount);
        f("saturationGain", saturationGain);
        f("saturationOffline", saturationOffline);
        f("saturationDrive", saturationDrive);
        f("saturationFold", saturationFold);
        f("saturationBits", saturationBits);
        f("saturationDownsample", saturationDownsample);
        f("saturationBrightness", saturationBrightness);
        f("saturationLoudness", saturationLoudness);
        f("saturationDivisor", saturationDivisor);
        f("pitchShiftDivisor", pitchShiftDivisor);
        f("cutoutsDivisor", cutoutsDivisor);
        f("echoDivisor", echoDivisor);
        f("partialMuteDivisor", partialMuteDivisor);
        f("bitCrushDivisor", bitCrushDivisor);
        f("crapDivisor", crapDivisor);
        f("tremorDivisor", tremorDivisor);
        f("swapDivisor", swapDivisor);
        f("autotuneDivisor", autotuneDivisor);
        f("reverbDivisor", reverbDivisor);
        f("possessedDivisor", possessedDivisor);
        f("screamerDivisor", screamerDivisor);
        f("bansheeDivisor", bansheeDivisor);
        f("witchCackleDivisor", witchCackleDivisor);
        f("tremorRateHz", tremorRateHz);
        f("tremorDepth", tremorDepth);
        f("reverbWet", reverbWet);
        f("reverbSeconds", reverbSeconds);
        f("autotuneRootNote", autotuneRootNote);
        f("autotuneScale", autotuneScale);
        f("autotuneStrength", autotuneStrength);
        f("autotuneRetuneMs", autotuneRetuneMs);
        f("autotuneGrip", autotuneGrip);
        f("autotuneReverbWet", autotuneReverbWet);
        f("autotuneReverbSeconds", autotuneReverbSeconds);
        f("logAutotuneDetail", logAutotuneDetail);
        f("imposedScores", imposedScores);
        f("crapSounds", crapSounds);
        f("crapSoundsFolder", crapSoundsFolder);
        f("possessedPitch", possessedPitch);
        f("possessedSwellSeconds", possessedSwellSeconds);
        f("possessedSwellWet", possessedSwellWet);
        f("bansheeStartRate", bansheeStartRate);
        f("bansheeEndRate", bansheeEndRate);
        f("witchCackles", witchCackles);
        f("witchCacklesFolder", witchCacklesFolder);
        f("witchCackleCount", witchCackleCount);
        f("witchDuck", witchDuck);
        f("screams", screams);
        f("screamsFolder", screamsFolder);
        f("screamLoudness", screamLoudness);
    }

private:
    class ClipList {
    public:
        const std::vector<AudioClipRef>& Get(const std::vector<std::string>& paths, const std::string& folder);

    private:
        bool isLoaded = false;
        std::vector<AudioClipRef> clips;
    };
    mutable ClipList crapClips, cackleClips, screamClips;
};

}  // namespace tovrik
