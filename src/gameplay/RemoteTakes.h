// The takes that other devices send, from their arrival until their players' turns claim them.
#pragma once
#include <limits>
#include <map>
#include <utility>

#include "engine/base/Files.h"
#include "gameplay/PlayerDirectory.h"
#include "gameplay/PlayerRecording.h"

namespace tovrik {

class RemoteTakes {
public:
    explicit RemoteTakes(const PlayerDirectory& players) : players(players) {}

    void Receive(int token, int round, const ByteList& wav);
    void NoteProgress();  // something is still being transferred

    int SettledCount() const;  // players of whom no other take is to come in the current round
    // Puts the take of that player into the recording. False: it has not come yet.
    bool Claim(int token, PlayerRecording& recording);
    // For `patience` seconds since then or since the last progress, but not forever.
    bool IsWorthWaiting(double since, double patience) const;

    void ForgetBefore(int round);

private:
    const PlayerDirectory& players;
    std::map<std::pair<int, int>, ByteList> takes;  // by token and round
    double progressAt = -std::numeric_limits<double>::infinity();
};

}  // namespace tovrik
