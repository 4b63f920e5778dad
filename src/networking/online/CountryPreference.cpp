#include "networking/online/CountryPreference.h"

#include <algorithm>

#include "core/session/SaveReset.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "networking/online/RoomCountry.h"

namespace tovrik {

std::vector<std::string>& CountryPreference::Load() {
    if (!ordered) {
        ordered.emplace();
        for (const std::string& part : Split(Settings::GetText(Key), Separator)) {
            std::string iso = ToUpper(Trim(part));
            if (RoomCountry::LetterFor(iso) != RoomCountry::Unknown &&
                std::ranges::find(*ordered, iso) == ordered->end())
                ordered->push_back(std::move(iso));
        }
    }
    return *ordered;
}

int CountryPreference::RankOf(std::string_view iso) {
    const auto& all = Load();
    const auto found = std::ranges::find(all, iso);
    return found == all.end() ? NotChosen : static_cast<int>(found - all.begin());
}

bool CountryPreference::Toggle(const std::string& iso) {
    if (iso.empty()) return false;
    auto& all = Load();
    const bool isNew = std::erase(all, iso) == 0;
    if (isNew) all.push_back(iso);
    Save();
    return isNew;
}

void CountryPreference::Clear() {
    if (Load().empty()) return;
    Load().clear();
    Save();
}

void CountryPreference::Save() {
    Settings::SetText(Key, Join(Load(), std::string(1, Separator)));
    Settings::Save();
    Changed.Raise();
}

void CountryPreference::Forget() {
    Settings::Delete(Key);
    Settings::Save();
    ordered.reset();
    Changed.Raise();
}

void CountryPreference::Install() { wiped = SaveReset::Happened.On(Forget); }

void CountryPreference::ResetState() {
    ordered.reset();
    wiped.End();
    Changed.Clear();
}

}  // namespace tovrik
