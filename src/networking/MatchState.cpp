#include "networking/MatchState.h"

namespace tovrik {

IMatchState* MatchStateProvider::Current() { return registered && registered->IsReady() ? registered : nullptr; }

bool MatchStateProvider::IsFollower() {
    const IMatchState* state = Current();
    return state && !state->HasAuthority();
}

void MatchStateProvider::Set(IMatchState* state) {
    registered = state;
    ++registrations;
    Registered.Raise();
}

void MatchStateProvider::Clear(const IMatchState* state) {
    if (!state || state != registered) return;
    registered = nullptr;
    Released.Raise();
}

void MatchStateProvider::ResetState() {
    registered = nullptr;
    Registered.Clear();
    Released.Clear();
}

void MatchResumeHint::Set(int round, int phase, int currentPlayerIndex, std::int32_t soundHash) {
    Has = true;
    Round = round;
    Phase = phase;
    CurrentPlayerIndex = currentPlayerIndex;
    SoundHash = soundHash;
}

}  // namespace tovrik
