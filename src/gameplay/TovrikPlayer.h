// One player at the table. The roster of the room and the game's state share the same object.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "gameplay/MalusType.h"

namespace tovrik {

class TovrikPlayer {
public:
    TovrikPlayer(std::string id, std::string displayName, bool isLocal, bool isHost)
        : id(std::move(id)), displayName(std::move(displayName)), isLocal(isLocal), isHost(isHost) {}

    std::string id;  // stable: an account, a platform id, or "dev-" and a number
    std::string displayName;
    int avatarIndex = 0;
    int revealAnimationIndex = -1;  // -1: none
    int auraIndex = -1;             // -1: none
    int level = 1;
    int seat = -1;  // the token with which they came to the room, which may know them by another later; -1: none
    bool isLocal = false;
    bool isHost = false;
    bool isMobile = false;
    int score = 0;
    bool isConnected = true;  // a player who left keeps place and score, but gets no more turns
    int pendingBonus = 0;

    void BecomeKnownAs(const TovrikPlayer& self);  // takes over who that is and how they look, not how they play

    // What the wheel gave for the next take.
    const std::vector<PendingMalus>& PendingMaluses() const { return pendingMaluses; }
    float PendingMultiplier() const { return pendingMultiplier <= 0 ? 1 : pendingMultiplier; }
    void SetPendingMultiplier(float value);  // at least 0.1
    void AddPendingMalus(MalusType type, const std::string& partnerId = "");
    bool HasPendingMalus(MalusType type, const std::string& partnerId) const;
    void ClearPending();

    std::string ToString() const { return displayName + " (" + id + ")"; }

private:
    std::vector<PendingMalus> pendingMaluses;
    float pendingMultiplier = 1;
};
using TovrikPlayerRef = std::shared_ptr<TovrikPlayer>;

}  // namespace tovrik
