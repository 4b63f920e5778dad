// The season's leaderboard, of the world or of the player's country. Each board is kept for a minute and asked for once
// at a time; whoever asks meanwhile gets the same page.
#pragma once
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/Moment.h"
#include "engine/scene/Callback.h"

namespace tovrik {

class Leaderboard {
public:
    enum class Scope : std::uint8_t { World = 0, Country = 1 };
    static constexpr double FreshSeconds = 60;

    struct Entry {
        int rank = 0;  // from 1
        std::string id, name, country;
        int wins = 0;
        template <class F> void Fields(F& f) {
            f("rank", rank);
            f("id", id);
            f("name", name);
            f("country", country);
            f("wins", wins);
        }
    };
    struct Mine {
        std::string id;
        int rank = 0;  // 0: no place
        int wins = 0;
        template <class F> void Fields(F& f) {
            f("id", id);
            f("rank", rank);
            f("wins", wins);
        }
    };
    struct Page {
        Leaderboard::Scope scope = Leaderboard::Scope::World;
        std::string season, country;
        std::vector<Entry> entries;  // best first
        Mine me;
        Moment receivedAt;
        std::string askedBy;  // the player whose line `Me` is
    };
    // None when no answer ever came; after a failure, the last page that did. Valid during the call.
    using OnPage = Callback<void(const Page*)>;

    static const Page* Cached(Scope scope);
    static void Fetch(Scope scope, OnPage onAnswer, bool force = false);
    static void ForceForTesting(Page page);  // as if the backend had just sent it
    static void ResetState();                // first phase of the launch

private:
    static void Ask(Scope scope);
    static void Settle(Scope scope, std::optional<Page> page);
    static inline std::map<Scope, Page> pages;
    static inline std::map<Scope, std::vector<OnPage>> waiting;  // a scope in it has a request on its way
};

}  // namespace tovrik
