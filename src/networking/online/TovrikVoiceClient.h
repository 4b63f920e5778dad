// Keeps the voice chat in the voice room of one runner's session: enters it with the session, leaves with it, and comes
// back when the connection for voices alone is lost.
#pragma once
#include <memory>

#include "engine/net/Runner.h"
#include "engine/net/VoiceChat.h"
#include "engine/scene/Objects.h"

namespace tovrik {

class TovrikVoiceClient final : public Component {
public:
    static constexpr int RecoveryAttempts = 4;
    static constexpr double RecoveryDelaySeconds = 3;

    // All must outlive it.
    TovrikVoiceClient(VoiceChat& chat, IRelays& relays, const Runner& runner)
        : chat(chat), relays(relays), runner(runner) {}

private:
    using Room = std::optional<IVoiceLink::State>;
    void Created() override;
    void Frame() override;
    void Destroyed() override { chat.Enter(nullptr); }

    bool IsInSession() const { return runner.IsRunning() && runner.LocalPlayer() >= 0; }  // not only browsing
    void Enter();
    void OnVoiceStateChanged(Room to);
    void BeginRecovery();
    void StopRecovery();
    Routine<> Recover();

    VoiceChat& chat;
    IRelays& relays;
    const Runner& runner;
    bool hasEntered = false;
    bool isLost = false;  // until a room is joined again: further losses are those of the attempts to come back
    Ref<Task> recovery;
};

}  // namespace tovrik
