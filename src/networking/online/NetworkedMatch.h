// The position of a networked game as the relay hands it to everybody: twelve words that only the host writes.
#pragma once
#include "engine/net/Runner.h"
#include "networking/MatchState.h"

namespace tovrik {

class NetworkedMatch final : public IMatchState {
public:
    // NOLINTNEXTLINE(performance-enum-size)
    enum Word : std::size_t {
        NetRound,
        NetPhase,
        NetCurrentPlayerIndex,
        NetSeed,
        NetFullSaturation,
        NetFullAutotune,
        NetHalloween,
        NetSoundHash,
        NetRoundCount,
        NetWheelEnabled,
        NetSoundWhileRecording,
        NetShuffleOrder,
    };
    static constexpr int UsualRoundCount = 5, NobodyOnStage = -1;

    explicit NetworkedMatch(Runner& r) : runner(&r) {}
    void Despawn() { runner = nullptr; }  // the session's match is over; whoever still holds this finds it not ready

    bool HasAuthority() const override { return runner && runner->IsHost(); }
    bool IsReady() const override { return runner && runner->Match(); }
    int Round() const override { return Read(NetRound); }
    void SetRound(int round) override { Write(NetRound, round); }
    RoundPhase Phase() const override { return static_cast<RoundPhase>(Read(NetPhase)); }
    void SetPhase(RoundPhase phase) override { Write(NetPhase, static_cast<std::int32_t>(phase)); }
    int CurrentPlayerIndex() const override { return Read(NetCurrentPlayerIndex); }
    void SetCurrentPlayerIndex(int rank) override { Write(NetCurrentPlayerIndex, rank); }
    std::int32_t Seed() const override { return Read(NetSeed); }
    void SetSeed(std::int32_t seed) override { Write(NetSeed, seed); }
    std::int32_t CurrentSoundHash() const override { return Read(NetSoundHash); }
    void SetCurrentSoundHash(std::int32_t hash) override { Write(NetSoundHash, hash); }
    bool FullSaturation() const override { return Read(NetFullSaturation) != 0; }
    bool FullAutotune() const override { return Read(NetFullAutotune) != 0; }
    bool Halloween() const override { return Read(NetHalloween) != 0; }
    int RoundCount() const override;
    bool WheelEnabled() const override { return Read(NetWheelEnabled) != 0; }
    bool SoundWhileRecording() const override { return Read(NetSoundWhileRecording) != 0; }
    bool ShuffleOrder() const override { return Read(NetShuffleOrder) != 0; }

private:
    std::int32_t Read(Word word) const;  // throws when the match isn't ready
    void Write(Word word, std::int32_t value);
    Runner* runner;
};

}  // namespace tovrik
