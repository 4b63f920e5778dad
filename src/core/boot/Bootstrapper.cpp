#include "core/boot/Bootstrapper.h"

#include "core/audio/AudioManager.h"
#include "core/scenes/SceneLoader.h"
#include "core/scenes/ScreenFader.h"
#include "core/session/GameSession.h"
#include "core/switches/AdminAccess.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/device/Application.h"

namespace tovrik {

Routine<> Bootstrapper::Boot() {
    ScreenFader::Instance()->SetBlackInstantly();
    const Ref<GameSession> session = GameSession::Instance();
    const Ref<AudioManager> audio = AudioManager::Instance();
    const Ref<SceneLoader> loader = SceneLoader::Instance();
    Log::Info("[Boot] TOVRIK v" + Application::Version() + " - joueur local " + session->LocalPlayerId());

    if (menuMusic) audio->SetMenuMusic(menuMusic);
    audio->PlayMenuMusic();
    AdminAccess::Resolve();
    co_await RealSeconds(minimumBootDuration);

    const double deadline = world->realTime + adminResolveTimeout;
    while (!AdminAccess::Resolved() && world->realTime < deadline) co_await NextFrame();
    if (!AdminAccess::Resolved()) {
        Log::Info(Format("[Boot] Statut d'administrateur non tranche en {0:0.#} s : ", adminResolveTimeout) +
                  AdminAccess::Explain());
    }
    loader->Load(SceneNames::MainMenu);
}

}  // namespace tovrik
