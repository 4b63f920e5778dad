// Tells the platform's friends where the player is, and how to join them in a lobby. Phones have no friend service:
// there it tells nobody.
#pragma once
#include <optional>
#include <string>

#include "engine/scene/PersistentSingleton.h"
#include "networking/FriendService.h"

namespace tovrik {

class FriendPresenceDirector final : public PersistentSingleton<FriendPresenceDirector> {
public:
    static constexpr double PollSeconds = 1;

    static void Install() { Instance(); }  // after the first scene

    struct Presence {
        FriendState state = FriendState::Playing;
        std::string joinCode;
        bool operator==(const Presence&) const = default;
    };
    static Presence Read();

private:
    void OnSingletonAwake() override;
    void Frame() override;
    void Publish();
    void PublishNow();

    double nextPoll = 0;
    std::optional<Presence> published;
};

}  // namespace tovrik
