#include "core/scenes/SceneTransition.h"

#include "core/ColourField.h"
#include "engine/base/Log.h"
#include "engine/base/Resources.h"

namespace tovrik {

namespace {

// The file's form of a transition: pictures and sounds as resource paths.
struct TransitionFile {
    SceneTransition transition;
    std::string style = "shape", logo, sound, openSound;

    template <class F> void Fields(F& f) {
        f("style", style);
        f("color", transition.color);
        f("closeDuration", transition.closeDuration);
        f("hold", transition.hold);
        f("openDuration", transition.openDuration);
        f("roundness", transition.roundness);
        f("softness", transition.softness);
        f("centerX", transition.center.x);
        f("centerY", transition.center.y);
        f("angle", transition.angle);
        f("logo", logo);
        f("logoScreenWidth", transition.logoScreenWidth);
        f("logoCutAngle", transition.logoCutAngle);
        f("sound", sound);
        f("openSound", openSound);
        f("soundVolume", transition.soundVolume);
    }
};

}  // namespace

SceneTransitionRef SceneTransition::CreateFallback() {
    SceneTransition fade;
    fade.name = "Fondu (repli)";
    fade.style = TransitionStyle::Fade;
    fade.closeDuration = 0.25f;
    fade.openDuration = 0.25f;
    return std::make_shared<const SceneTransition>(std::move(fade));
}

SceneTransitionRef SceneTransition::Load(const std::string& path) {
    const auto text = Resources::Text(path);
    if (!text) return nullptr;
    std::string error;
    auto file = FromJsonText<TransitionFile>(*text, &error);
    if (!file) {
        Log::Warning("[Transition] '" + path + "' illisible : " + error);
        return nullptr;
    }
    SceneTransition& transition = file->transition;
    transition.name = path;
    transition.style = file->style == "fade"   ? TransitionStyle::Fade
                       : file->style == "wipe" ? TransitionStyle::Wipe
                                               : TransitionStyle::Shape;
    if (!file->logo.empty()) transition.logo = Pictures::Load(file->logo);
    if (!file->sound.empty()) transition.sound = LoadAudioClip(file->sound);
    if (!file->openSound.empty()) transition.openSound = LoadAudioClip(file->openSound);
    return std::make_shared<const SceneTransition>(std::move(transition));
}

}  // namespace tovrik
