// The countries whose rooms the player wants to see first, in the order they were chosen.
#pragma once
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Event.h"

namespace tovrik {

class CountryPreference {
public:
    static constexpr std::string_view Key = "tovrik.countries";
    static constexpr char Separator = '|';
    static constexpr int NotChosen = std::numeric_limits<int>::max();

    // Countries go by the codes of RoomCountry::KnownIso.
    static const std::vector<std::string>& Ordered() { return Load(); }
    static int Count() { return static_cast<int>(Load().size()); }
    static int RankOf(std::string_view iso);  // from 0; NotChosen comes after all of them
    static bool IsChosen(std::string_view iso) { return RankOf(iso) != NotChosen; }
    static bool Toggle(const std::string& iso);  // true when it was added, at the end
    static void Clear();
    static inline Event<> Changed;

    static void Forget();   // in the store too
    static void Install();  // forgets with every wipe of the save
    static void ResetState();

private:
    static std::vector<std::string>& Load();
    static void Save();
    static inline std::optional<std::vector<std::string>> ordered;  // none: not read yet
    static inline Subscription wiped;
};

}  // namespace tovrik
