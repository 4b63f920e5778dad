// The replicated position of a networked game, as a test sets it.
#pragma once
#include "networking/MatchState.h"

namespace tovrik {

struct FakeMatchState : IMatchState {
    bool hasAuthority = false, isReady = true;
    bool wheelEnabled = true, soundWhileRecording = false, shuffleOrder = false, fullSaturation = false,
         halloween = false;
    int round = 0, currentPlayerIndex = -1, roundCount = 5;
    RoundPhase phase = RoundPhase::Idle;
    std::int32_t seed = 0, soundHash = 0;

    bool HasAuthority() const override { return hasAuthority; }
    bool IsReady() const override { return isReady; }
    int Round() const override { return round; }
    void SetRound(int next) override { round = next; }
    RoundPhase Phase() const override { return phase; }
    void SetPhase(RoundPhase next) override { phase = next; }
    int CurrentPlayerIndex() const override { return currentPlayerIndex; }
    void SetCurrentPlayerIndex(int rank) override { currentPlayerIndex = rank; }
    std::int32_t Seed() const override { return seed; }
    void SetSeed(std::int32_t next) override { seed = next; }
    std::int32_t CurrentSoundHash() const override { return soundHash; }
    void SetCurrentSoundHash(std::int32_t hash) override { soundHash = hash; }
    bool FullSaturation() const override { return fullSaturation; }
    bool FullAutotune() const override { return false; }
    bool Halloween() const override { return halloween; }
    int RoundCount() const override { return roundCount; }
    bool WheelEnabled() const override { return wheelEnabled; }
    bool SoundWhileRecording() const override { return soundWhileRecording; }
    bool ShuffleOrder() const override { return shuffleOrder; }
};

}  // namespace tovrik
