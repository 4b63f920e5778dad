// The running season and how far the player has come in it, as the backend last told.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "backend/SeasonCurve.h"
#include "engine/scene/Event.h"

namespace tovrik {

struct SeasonReward {
    int tier = 0;          // the level that unlocks it
    bool premium = false;  // on the premium track; one reward a tier and track
    std::string label, iconKey;
    bool claimed = false;
    bool operator==(const SeasonReward&) const = default;

    template <class F> void Fields(F& f) {
        f("tier", tier);
        f("premium", premium);
        f("label", label);
        f("iconKey", iconKey);
        f("claimed", claimed);
    }
};

class SeasonPass {
public:
    // With the fields of the backend's answer.
    struct State {
        bool available = false;  // a season runs and can be shown
        int seasonId = 0;
        std::string name, endsAt;
        int xp = 0, level = 0, maxTier = 0, xpPerTier = 0, xpStep = 0;
        bool premium = false;                              // the player owns the premium track
        std::string productId;                             // which the shop sells as this
        std::optional<std::vector<SeasonReward>> rewards;  // none: they stay as they were

        template <class F> void Fields(F& f) {
            f("available", available);
            f("seasonId", seasonId);
            f("name", name);
            f("endsAt", endsAt);
            f("xp", xp);
            f("level", level);
            f("maxTier", maxTier);
            f("xpPerTier", xpPerTier);
            f("xpStep", xpStep);
            f("premium", premium);
            f("productId", productId);
            f("rewards", rewards);
        }
    };

    static bool Available() { return state.available; }
    static bool Resolved() { return resolved; }  // the backend has answered in this run
    static int SeasonId() { return state.seasonId; }
    static const std::string& SeasonName() { return state.name; }
    static const std::string& EndsAt() { return state.endsAt; }  // as the backend writes it
    static int Xp() { return state.xp; }
    static int Level() { return state.level; }  // 1 to MaxTier
    static int MaxTier() { return state.maxTier; }
    static int XpPerTier() { return state.xpPerTier; }
    static int XpStep() { return state.xpStep; }
    static bool Premium() { return state.premium; }
    static const std::string& PremiumProductId() { return state.productId; }
    static const std::vector<SeasonReward>& Rewards() { return rewards; }

    static inline Event<> Changed;
    static inline Event<int, int> LevelGained;    // old and new level
    static inline Event<int, int> MatchXpGained;  // gained, new total

    static void Apply(State answer);
    static void MarkUnavailable();  // the season couldn't be read: what is known from before still counts
    static void MarkClaimed(int tier, bool premium);
    static void NoteMatchXp(int gained, int total);

    static const SeasonReward* RewardAt(int tier, bool premium);
    static bool CanClaim(int tier, bool premium);
    static SeasonProgress ProgressInTier();
    static void ResetState();

private:
    static State Initial();
    static inline State state = Initial();  // without the rewards
    static inline std::vector<SeasonReward> rewards;
    static inline std::map<std::pair<int, bool>, std::size_t> places;  // of each tier and track: its first reward
    static inline bool resolved = false;
};

}  // namespace tovrik
