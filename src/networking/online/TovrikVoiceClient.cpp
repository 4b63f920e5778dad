/*
 * Compares the session with hasEntered every frame, and enters or leaves the voice room when they
 * differ. Changes of the room's state come back through RoomChanged: a loss starts the Recover
 * routine, a successful join stops it.
 */
#include "networking/online/TovrikVoiceClient.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/net/RelayVoiceLink.h"

namespace tovrik {

void TovrikVoiceClient::Created() {
    OnUntilDestroyed(chat.RoomChanged, [this] { OnVoiceStateChanged(chat.Room()); });
}

void TovrikVoiceClient::Frame() {
    if (IsInSession() == hasEntered) return;
    hasEntered = !hasEntered;
    hasEntered ? Enter() : chat.Enter(nullptr);
}

void TovrikVoiceClient::Enter() { chat.Enter(std::make_unique<RelayVoiceLink>(relays, runner.Voice())); }

void TovrikVoiceClient::OnVoiceStateChanged(Room to) {
    if (to == IVoiceLink::State::Joined) {
        isLost = false;
        Log::Info("[Voix] Room vocale rejointe : la table peut s'entendre.");
        StopRecovery();
    } else if (to != IVoiceLink::State::Joining && !isLost) {
        isLost = true;
        Log::Info("[Voix] Room vocale quittee.");
        BeginRecovery();
    }
}

void TovrikVoiceClient::BeginRecovery() {
    StopRecovery();
    if (IsEnabled()) recovery = Start(Recover());
}

void TovrikVoiceClient::StopRecovery() {
    Stop(recovery);
    recovery = nullptr;
}

Routine<> TovrikVoiceClient::Recover() {
    for (int attempt = 1; attempt <= RecoveryAttempts; ++attempt) {
        co_await RealSeconds(RecoveryDelaySeconds);
        // Looked at after the wait, in which the session may have ended or the room come back.
        if (!IsInSession() || chat.Room() == IVoiceLink::State::Joined) co_return;
        Log::Warning(Format("[Voix] Room vocale perdue en cours de partie : tentative de reprise {0}/{1}.", attempt,
                            RecoveryAttempts));
        Enter();
    }
    Log::Error("[Voix] Room vocale definitivement perdue : la table ne s'entendra plus jusqu'a la partie suivante.");
}

}  // namespace tovrik
