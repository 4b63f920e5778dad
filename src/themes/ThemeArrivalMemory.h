// When each pack was first seen on this device, so that the pack browser can show new ones first.
#pragma once
#include <cstdint>
#include <limits>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Event.h"

namespace tovrik {

class ThemeArrivalMemory {
public:
    static constexpr std::string_view Key = "tovrik.themes.arrivals.v2";
    static constexpr char Separator = '\n', Stamp = '|';  // between records, and inside one
    static constexpr std::int64_t Unknown = std::numeric_limits<std::int64_t>::max();

    static std::int64_t ArrivedAt(const std::string& packId);  // UTC in ticks, as DateTime counts them
    static void NoteArrivals(const std::vector<std::string>& packIds);
    static void Prune(const std::vector<std::string>& stillPresent);  // forgets all others

    static void Forget();   // in the store too
    static void Install();  // forgets with every wipe of the save
    static void ResetState();

private:
    static std::map<std::string, std::int64_t>& Load();
    static void Save();
    static inline std::optional<std::map<std::string, std::int64_t>> arrivals;  // none: not read yet
    static inline Subscription wiped;
};

}  // namespace tovrik
