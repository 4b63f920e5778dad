// How a change of scene looks and sounds. "Transitions/Default" among the resources is the usual one.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "engine/interface/Pictures.h"
#include "engine/scene/Easing.h"
#include "engine/sound/AudioClip.h"

namespace tovrik {

enum class TransitionStyle : std::uint8_t { Fade = 0, Shape = 1, Wipe = 2 };

struct SceneTransition;
using SceneTransitionRef = std::shared_ptr<const SceneTransition>;

struct SceneTransition {
    std::string name = "Transition";
    TransitionStyle style = TransitionStyle::Shape;
    Colour color{0, 0, 0, 1};
    float closeDuration = 0.3f;  // seconds, as the next two
    float hold = 0.1f;           // covered, once the scene has loaded
    float openDuration = 0.45f;
    Ease closeCurve = Ease::Smooth;
    Ease openCurve = Ease::Smooth;
    float roundness = 1;
    float softness = 0.008f;
    Vec2 center{0.5f, 0.5f};  // of the shape, in parts of the screen
    float angle = 0;          // of a wipe, in degrees
    Picture logo{};           // cut in two halves that fly apart; without a size there is none
    float logoScreenWidth = 0.55f;
    float logoCutAngle = -60;
    AudioClipRef sound;      // when it closes
    AudioClipRef openSound;  // when it opens
    float soundVolume = 1;

    float TotalDuration() const { return closeDuration + hold + openDuration; }

    static SceneTransitionRef CreateFallback();               // a plain, short fade
    static SceneTransitionRef Load(const std::string& path);  // none when there is no such resource
};

}  // namespace tovrik
