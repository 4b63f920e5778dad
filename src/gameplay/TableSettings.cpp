#include "gameplay/TableSettings.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "networking/MatchState.h"

namespace tovrik {

namespace {

constexpr TableRules Defaults;

bool IsOn(std::string_view key, bool fallback) { return Settings::GetInt(key, fallback ? 1 : 0) == 1; }

template <class T> void Store(std::string_view key, T current, T value, T asked) {
    if (current == value) return;
    Settings::SetInt(key, static_cast<int>(value));
    Settings::Save();
    if (value != asked) Log::Info(Format("[Table] Reglage '{0}' ramene a {1} (demande : {2}).", key, value, asked));
    TableSettings::Changed.Raise();
}

}  // namespace

int TableSettings::RoundCount() { return Nearest(RoundChoices, Settings::GetInt(RoundsKey, Defaults.roundCount)); }
bool TableSettings::WheelEnabled() { return IsOn(WheelKey, Defaults.wheelEnabled); }
bool TableSettings::SoundWhileRecording() { return IsOn(AlongKey, Defaults.soundWhileRecording); }
bool TableSettings::ShuffleOrder() { return IsOn(ShuffleKey, Defaults.shuffleOrder); }
bool TableSettings::HalloweenEnabled() { return IsOn(HalloweenKey, Defaults.halloweenEnabled); }

TableRules TableSettings::Current() {
    return {.roundCount = RoundCount(),
            .wheelEnabled = WheelEnabled(),
            .soundWhileRecording = SoundWhileRecording(),
            .shuffleOrder = ShuffleOrder(),
            .halloweenEnabled = HalloweenEnabled()};
}

void TableSettings::SetRoundCount(int rounds) { Store(RoundsKey, RoundCount(), Nearest(RoundChoices, rounds), rounds); }
void TableSettings::SetWheelEnabled(bool on) { Store(WheelKey, WheelEnabled(), on, on); }
void TableSettings::SetSoundWhileRecording(bool on) { Store(AlongKey, SoundWhileRecording(), on, on); }
void TableSettings::SetShuffleOrder(bool on) { Store(ShuffleKey, ShuffleOrder(), on, on); }
void TableSettings::SetHalloweenEnabled(bool on) { Store(HalloweenKey, HalloweenEnabled(), on, on); }

int TableSettings::EffectiveRoundCount() {
    const IMatchState* match = MatchStateProvider::Current();
    if (!match) return RoundCount();
    return std::min(match->RoundCount(), RoundChoices.back());  // another device's word
}

int TableSettings::MinThemesFor(int roundCount) { return roundCount >= 10 ? 3 : roundCount < 7 ? 1 : 2; }

int TableSettings::Next(std::span<const int> choices, int current) {
    if (choices.empty()) return current;
    for (std::size_t i = 0; i + 1 < choices.size(); ++i) {
        if (choices[i] == current) return choices[i + 1];
    }
    return choices.front();
}

int TableSettings::Nearest(std::span<const int> choices, int value) {
    if (choices.empty()) return value;
    const auto distance = [&](int choice) { return std::abs(static_cast<std::int64_t>(choice) - value); };
    int nearest = choices.front();
    for (int choice : choices) {
        if (distance(choice) < distance(nearest)) nearest = choice;
    }
    return nearest;
}

}  // namespace tovrik
