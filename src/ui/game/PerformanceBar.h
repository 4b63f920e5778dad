// PerformanceBar: the sound to imitate as a waveform between the seconds before and after it, a playhead, the player's
// own voice drawn over it while they record, and the countdown before that.
#pragma once
#include <array>

#include "audio/WaveformTexture.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"

namespace tovrik {

struct PerformanceBarSettings {
    Ref<Image> referenceLayer{}, liveLayer{};  // the live one lies above
    Ref<Rect> playhead{};                      // inside the bar; may be none
    Ref<Label> countdownLabel{};

    int textureWidth = 1024, textureHeight = 128;
    Colour marginColor = Rgb(0x242033), targetBackground = Rgb(0x07060D);
    Colour centerLineColor = Rgb(0x9AD8FF, 1.0f / 3);
    // From the middle row to the tips.
    std::array<Colour, 4> referenceBands{Rgb(0xFFFFFF), Rgb(0x8FE6FF), Rgb(0x4C8BFF), Rgb(0x2B3FB8)};
    std::array<Colour, 4> liveBands{Rgb(0xFFFFFF), Rgb(0xFFA8E8), Rgb(0xE03FA8), Rgb(0x8E146B)};

    bool widthFollowsClip = true;
    float pixelsPerSecond = 190, minWidth = 320, maxWidth = 900;
    float tryClipSeconds = 2.4f, tryMarginSeconds = 1;  // of PlayFakeTake
};

class PerformanceBar final : public Component {
public:
    explicit PerformanceBar(PerformanceBarSettings s);

    void SetVisible(bool visible);  // hiding hides the countdown, too
    // A new take window, empty as yet. Without a reference its place is one second long.
    void ShowReference(const AudioSamplesRef& reference, float leadInSeconds, float tailSeconds);
    void SetPlayhead(float progress);             // 0 to 1 of the take window
    void PushLevel(float progress, float level);  // how loud the player is now
    void ClearLive();
    void ShowCountdown(int value);
    void HideCountdown();

    // For a look at the bar: a made-up player imitates a made-up sound.
    void PlayFakeTake();
    static AudioSamplesRef FakeVoice(float seconds, float shift);
    static float FakeLevel(float t);  // 0 to 1 over the whole sound

private:
    void Created() override;
    void ApplyWidth(float totalSeconds);
    Routine<> FakeTake();

    PerformanceBarSettings settings;
    WaveformTexture referenceTexture, liveTexture;
    int targetStartColumn = 0, targetEndColumn = 0;
    int lastLiveColumn = -1;  // -1: nothing drawn
    Ref<Task> tryRoutine;
};

}  // namespace tovrik
