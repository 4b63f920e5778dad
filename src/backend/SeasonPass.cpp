#include "backend/SeasonPass.h"

#include <algorithm>

namespace tovrik {

namespace {

bool LookAlike(const std::vector<SeasonReward>& a, const std::vector<SeasonReward>& b) {
    return std::ranges::equal(a, b, [](const SeasonReward& one, const SeasonReward& other) {
        return one.tier == other.tier && one.premium == other.premium && one.claimed == other.claimed;
    });
}

}  // namespace

SeasonPass::State SeasonPass::Initial() { return {.level = 1, .maxTier = 50, .xpPerTier = 250}; }

void SeasonPass::Apply(State answer) {
    bool isChanged = !resolved || answer.available != state.available || answer.seasonId != state.seasonId ||
                     answer.xp != state.xp || answer.level != state.level || answer.premium != state.premium;
    answer.xp = std::max(0, answer.xp);
    answer.maxTier = std::max(1, answer.maxTier);
    answer.xpPerTier = std::max(1, answer.xpPerTier);
    answer.xpStep = std::max(0, answer.xpStep);
    answer.level = std::clamp(answer.level, 1, answer.maxTier);
    if (answer.rewards) {
        std::vector<SeasonReward> fresh = std::move(*answer.rewards);
        std::erase(fresh, SeasonReward{});  // a row that says nothing
        if (!LookAlike(fresh, rewards)) isChanged = true;
        rewards = std::move(fresh);
        places.clear();
        for (std::size_t i = 0; i < rewards.size(); ++i)
            places.emplace(std::pair{rewards[i].tier, rewards[i].premium}, i);
        answer.rewards.reset();
    }

    const int oldLevel = state.level;
    resolved = true;
    state = std::move(answer);
    if (isChanged) Changed.Raise();
    if (resolved && state.level > oldLevel) LevelGained.Raise(oldLevel, state.level);  // a handler may have reset it
}

void SeasonPass::MarkUnavailable() {
    if (!resolved) state.available = false;
}

void SeasonPass::MarkClaimed(int tier, bool premium) {
    const auto place = places.find({tier, premium});
    if (place == places.end() || rewards[place->second].claimed) return;
    rewards[place->second].claimed = true;
    Changed.Raise();
}

void SeasonPass::NoteMatchXp(int gained, int total) {
    if (gained > 0) MatchXpGained.Raise(gained, total);
}

const SeasonReward* SeasonPass::RewardAt(int tier, bool premium) {
    const auto place = places.find({tier, premium});
    return place == places.end() ? nullptr : &rewards[place->second];
}

bool SeasonPass::CanClaim(int tier, bool premium) {
    if (!state.available || state.level < tier || (premium && !state.premium)) return false;
    const SeasonReward* reward = RewardAt(tier, premium);
    return reward && !reward->claimed;
}

SeasonProgress SeasonPass::ProgressInTier() {
    return SeasonCurve::Progress(state.xp, state.xpPerTier, state.xpStep, state.maxTier);
}

void SeasonPass::ResetState() {
    state = Initial();
    rewards.clear();
    places.clear();
    resolved = false;
    Changed.Clear();
    LevelGained.Clear();
    MatchXpGained.Clear();
}

}  // namespace tovrik
