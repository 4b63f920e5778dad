// Whom the player has met in games, as this device remembers it: for when the backend can't tell.
#pragma once
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/DateTime.h"
#include "engine/scene/Event.h"

namespace tovrik {

class RecentPlayers {
public:
    static constexpr std::size_t Capacity = 60;
    static constexpr const char* Key = "tovrik.recentPlayers.v1";
    static constexpr char RecordSeparator = '\n', FieldSeparator = '|';

    struct Entry {
        std::string id, name;
        DateTime playedAt;
    };

    static const std::vector<Entry>& All();  // newest first, each player once
    static std::string NameOf(std::string_view id);
    static inline Event<> Changed;

    static void Note(const std::string& id, const std::string& name);
    static void NoteAll(const std::vector<std::pair<std::string, std::string>>& idsAndNames);
    static void Forget();

    static void Install();  // forgets with the local save; after SaveReset's own reset
    static void ResetState();

private:
    static bool Insert(const std::string& id, const std::string& name);
    static void Write();
    static inline std::vector<Entry> entries;
    static inline bool isLoaded = false;
    static inline Subscription saveReset;
};

}  // namespace tovrik
