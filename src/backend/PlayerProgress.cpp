#include "backend/PlayerProgress.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <stdexcept>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"

namespace tovrik {

namespace {

struct Deed {
    const char *name, *key;
};
constexpr std::array<Deed, PlayerProgress::ObjectiveCount> Deeds{{{"PublishPack", "tovrik.obj.publish"},
                                                                  {"WinGame", "tovrik.obj.win"},
                                                                  {"ApplyMalus", "tovrik.obj.malus"},
                                                                  {"PlayGame", "tovrik.obj.played"},
                                                                  {"WinRound", "tovrik.obj.roundwin"}}};

const Deed& DeedOf(Objective objective) {
    const auto index = static_cast<std::size_t>(objective);
    if (index >= Deeds.size()) throw std::out_of_range("objective");
    return Deeds[index];
}

int Plus(int value, int more) {
    return static_cast<int>(std::min<std::int64_t>(std::int64_t{value} + more, std::numeric_limits<int>::max()));
}

}  // namespace

const char* PlayerProgress::KeyOf(Objective objective) { return DeedOf(objective).key; }
int PlayerProgress::Xp() { return Settings::GetInt(XpKey); }
int PlayerProgress::CountOf(Objective objective) { return Settings::GetInt(KeyOf(objective)); }

int PlayerProgress::NextTier(Objective objective) {
    const auto next = std::ranges::upper_bound(Tiers, CountOf(objective));
    return next == Tiers.end() ? 0 : *next;
}

int PlayerProgress::Record(Objective objective) {
    const int count = Plus(CountOf(objective), 1), oldLevel = Level();
    Settings::SetInt(KeyOf(objective), count);
    const auto tier = std::ranges::find(Tiers, count);
    const int gain = tier == Tiers.end() ? 0 : TierXp[static_cast<std::size_t>(tier - Tiers.begin())];
    if (gain > 0) {
        Settings::SetInt(XpKey, Plus(Xp(), gain));
        Log::Info(Format("[Progression] {0} : {1} fois, +{2} XP.", DeedOf(objective).name, count, gain) +
                  (Level() > oldLevel ? Format(" Niveau {0} !", Level()) : ""));
    }
    Settings::Save();
    if (Level() > oldLevel) LevelChanged.Raise(oldLevel, Level());
    return gain;
}

void PlayerProgress::AdoptXp(int accountXp) {
    if (Xp() >= accountXp) return;
    const int oldLevel = Level();
    Settings::SetInt(XpKey, accountXp);
    Settings::Save();
    Log::Info(Format("[Progression] Experience du compte adoptee : {0} XP, ", accountXp) +
              Format("niveau {0} -> {1}.", oldLevel, Level()));
    if (Level() != oldLevel) LevelChanged.Raise(oldLevel, Level());
}

void PlayerProgress::Forget() {
    const int oldLevel = Level();
    Settings::Delete(XpKey);
    for (const Deed& deed : Deeds) Settings::Delete(deed.key);
    Settings::Save();
    LevelChanged.Raise(oldLevel, Level());
}

}  // namespace tovrik
