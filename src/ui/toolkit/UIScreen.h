// UIScreen: the base of the components that run a whole scene's screen.
#pragma once
#include <string>

#include "core/audio/AudioManager.h"
#include "core/scenes/SceneLoader.h"
#include "core/session/GameSession.h"
#include "engine/device/Application.h"

namespace tovrik {

class UIScreen : public Component {
protected:
    UIScreen() = default;
    static Ref<GameSession> Session() { return GameSession::Instance(); }
    static Ref<AudioManager> Audio() { return AudioManager::Instance(); }

    // Changes the scene, with the usual transition if none is given.
    static void GoTo(const std::string& sceneName, SceneTransitionRef transition = nullptr) {
        if (const Ref<SceneLoader> loader = SceneLoader::Instance()) loader->Load(sceneName, std::move(transition));
    }
    static void QuitGame() { Application::Quit(); }  // which others may refuse
};

}  // namespace tovrik
