#include "gameplay/PlayerRecording.h"

#include <algorithm>

#include "engine/base/Numbers.h"

namespace tovrik {

void PlayerRecording::AddMalus(MalusType type, const std::string& saboteur, int partnerRank,
                               const std::string& partnerId) {
    if (type != MalusType::None) maluses.push_back({type, saboteur, partnerRank, partnerId});
}

bool PlayerRecording::HasMalus(MalusType type) const {
    return std::ranges::any_of(maluses, [&](const MalusApplied& malus) { return malus.type == type; });
}

int PlayerRecording::PartnerFor(MalusType type) const {
    const auto found = std::ranges::find(maluses, type, &MalusApplied::type);
    return found == maluses.end() ? MalusApplied::NoPartner : found->partnerRank;
}

float PlayerRecording::PerformanceScore() const {
    if (!(aiScore >= 0)) return 0;  // unknown, or not a number
    if (HasImposedScore()) return malusImposedScore;
    return std::clamp(aiScore / MalusDivisor(), 0.0F, 100.0F);
}

float PlayerRecording::FinalScore() const {
    if (!(aiScore >= 0)) return 0;
    if (HasImposedScore()) return malusImposedScore;
    const float product = aiScore * ScoreMultiplier();
    const float quotient = product / MalusDivisor();
    return std::max(quotient + static_cast<float>(scoreBonus), 0.0F);
}

int PlayerRecording::EffectiveScore() const {
    return HasHostScore() ? hostScore : RoundToInt(static_cast<double>(FinalScore()));
}

int PlayerRecording::DisplayedPerformance() const {
    if (!HasHostScore()) return RoundToInt(static_cast<double>(PerformanceScore()));
    return hostPerformance >= 0 ? hostPerformance : hostScore;
}

int PlayerRecording::DisplayedBonus() const {
    if (HasHostScore()) return std::max(hostScore - DisplayedPerformance(), 0);
    return RoundToInt(static_cast<double>(std::max(FinalScore() - PerformanceScore(), 0.0F)));
}

void PlayerRecording::SetHostScore(int score, int performance) {
    if (score < 0) return;
    hostScore = score;
    hostPerformance = performance < 0 ? -1 : std::min(performance, score);
}

int PlayerRecording::TakeScoreDelta() {
    const int effective = EffectiveScore();
    const int before = std::max(countedScore, 0);
    countedScore = effective;
    return effective - before;
}

}  // namespace tovrik
