#include "gameplay/TableSettings.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "networking/MatchState.h"

namespace tovrik {

void TableSettings::Load() {
    if (loaded) return;
    loaded = true;
    const auto flag = [](std::string_view key, bool fallback) { return Settings::GetInt(key, fallback ? 1 : 0) == 1; };
    values.RoundCount = Nearest(RoundChoices, Settings::GetInt(RoundsKey, 5));
    values.WheelEnabled = flag(WheelKey, true);
    values.SoundWhileRecording = flag(AlongKey, false);
    values.ShuffleOrder = flag(ShuffleKey, false);
    values.HalloweenEnabled = flag(HalloweenKey, true);
}

template <class T> void TableSettings::Apply(T& field, T value, std::string_view key, T asked) {
    Load();
    if (field == value) return;
    field = value;
    Settings::SetInt(key, static_cast<int>(value));
    Settings::Save();
    if (value != asked) { Log::Info(Format("[Table] Reglage '{0}' ramene a {1} (demande : {2}).", key, value, asked)); }
    Changed.Raise();
}

int TableSettings::RoundCount() { return Load(), values.RoundCount; }
bool TableSettings::WheelEnabled() { return Load(), values.WheelEnabled; }
bool TableSettings::SoundWhileRecording() { return Load(), values.SoundWhileRecording; }
bool TableSettings::ShuffleOrder() { return Load(), values.ShuffleOrder; }
bool TableSettings::HalloweenEnabled() { return Load(), values.HalloweenEnabled; }
TableRules TableSettings::Current() { return Load(), values; }

void TableSettings::SetRoundCount(int rounds) {
    Apply(values.RoundCount, Nearest(RoundChoices, rounds), RoundsKey, rounds);
}
void TableSettings::SetWheelEnabled(bool on) { Apply(values.WheelEnabled, on, WheelKey, on); }
void TableSettings::SetSoundWhileRecording(bool on) { Apply(values.SoundWhileRecording, on, AlongKey, on); }
void TableSettings::SetShuffleOrder(bool on) { Apply(values.ShuffleOrder, on, ShuffleKey, on); }
void TableSettings::SetHalloweenEnabled(bool on) { Apply(values.HalloweenEnabled, on, HalloweenKey, on); }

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

void TableSettings::ResetState() {
    Changed.Clear();
    loaded = false;
}

}  // namespace tovrik
