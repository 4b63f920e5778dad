// One take of one player in one round, with every number that its score is built from.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "gameplay/MalusType.h"

namespace tovrik {

class PlayerRecording {
public:
    PlayerRecording(std::string playerId, std::string soundRefId, int roundIndex)
        : playerId(std::move(playerId)), soundRefId(std::move(soundRefId)), roundIndex(roundIndex) {}

    std::string playerId;
    std::string soundRefId;
    int roundIndex;
    std::vector<std::uint8_t> audioData;  // the encoded take; empty when the player sent nothing
    float aiScore = -1;                   // of the machine, 0 to 100; negative: unknown
    int scoreBonus = 0;                   // points from the wheel
    float malusImposedScore = -1;         // in place of the computed one; negative: none

    int HostScore() const { return hostScore; }              // as the host published it; negative: unknown
    int HostPerformance() const { return hostPerformance; }  // likewise
    int CountedScore() const { return countedScore; }        // already in the player's total; negative: nothing

    bool HasAudio() const { return !audioData.empty(); }
    const std::vector<MalusApplied>& Maluses() const { return maluses; }
    void AddMalus(MalusType type, const std::string& saboteur, int partnerRank = MalusApplied::NoPartner,
                  const std::string& partnerId = "");
    bool HasMalus(MalusType type) const;
    int PartnerFor(MalusType type) const;  // of the first malus of that type

    float MalusDivisor() const { return malusDivisor < 1 ? 1 : malusDivisor; }
    void SetMalusDivisor(float value) { malusDivisor = value < 1 ? 1 : value; }
    float ScoreMultiplier() const { return scoreMultiplier <= 0 ? 1 : scoreMultiplier; }
    void SetScoreMultiplier(float value) { scoreMultiplier = value < 0.1F ? 0.1F : value; }

    bool WasSabotaged() const { return !maluses.empty(); }
    bool WasBoosted() const { return ScoreMultiplier() > 1 || scoreBonus > 0; }
    bool HasImposedScore() const { return malusImposedScore >= 0; }
    bool HasHostScore() const { return hostScore >= 0; }

    float PerformanceScore() const;  // how well it was imitated, maluses included, 0 to 100
    float FinalScore() const;        // with the wheel's multiplier and bonus; no upper bound
    int EffectiveScore() const;      // the host's when it is known
    int DisplayedPerformance() const;
    int DisplayedBonus() const;
    void SetHostScore(int score, int performance);  // a negative score changes nothing

    // What the player's total still lacks of this take, which then counts as added.
    int TakeScoreDelta();

private:
    std::vector<MalusApplied> maluses;
    float malusDivisor = 1;
    float scoreMultiplier = 1;
    int hostScore = -1, countedScore = -1, hostPerformance = -1;
};
using PlayerRecordingRef = std::shared_ptr<PlayerRecording>;

}  // namespace tovrik
