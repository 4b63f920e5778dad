// The bodies of what a room shares around its games: themes, table rules, teams, missing content, choices on the wheel
// and wishes to play again. A reader gives none for what is cut short or holds more than a room can have.
#pragma once
#include <map>
#include <optional>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "engine/base/Files.h"
#include "gameplay/RoundPhase.h"
#include "gameplay/TableRules.h"

namespace tovrik {

struct LobbyMessages {
    using Body = std::span<const std::uint8_t>;
    using Texts = std::vector<std::string>;

    static constexpr int MostThemes = 256;
    static ByteList WriteThemes(const Texts& entries);
    static std::optional<Texts> TryReadThemes(Body body);

    static ByteList WriteRules(const TableRules& rules);
    static std::optional<TableRules> TryReadRules(Body body);

    static constexpr int MostTeamRanks = 10;
    static ByteList WriteTeams(const std::vector<TeamSide>& sides);
    static std::optional<std::vector<TeamSide>> TryReadTeams(Body body);

    // What a guest reports about itself, and the table with which the host answers everyone. Unusable: a table with
    // more ranks than a room can have.
    struct Unusable {};
    static constexpr int MostTableRanks = 64;
    static constexpr std::size_t MostNames = 128;  // of one player; a longer list would read as empty

    struct ReadinessReport {
        int rank = -1;
        Texts missing;
    };
    struct ReadinessTable {
        std::vector<int> ranks;      // who lacks something, in the order they told
        std::map<int, Texts> names;  // what, for those who told
        bool operator==(const ReadinessTable&) const = default;
    };
    using Readiness = std::variant<Unusable, ReadinessReport, ReadinessTable>;
    static ByteList WriteReadiness(const ReadinessReport& report);
    static ByteList WriteReadiness(const ReadinessTable& table);
    static std::optional<Readiness> TryReadReadiness(Body body);

    struct WheelChoice {
        int chooser = -1, target = -1;
    };
    using WheelTable = std::vector<int>;
    using Wheel = std::variant<Unusable, WheelChoice, WheelTable>;
    static ByteList WriteWheel(const WheelChoice& choice);
    static ByteList WriteWheel(const WheelTable& targets);
    static std::optional<Wheel> TryReadWheel(Body body);

    struct ReplayWish {};
    using ReplayTable = std::vector<int>;
    using Replay = std::variant<ReplayWish, ReplayTable>;
    static ByteList WriteReplay(ReplayWish wish);
    static ByteList WriteReplay(const ReplayTable& ranks);
    static std::optional<Replay> TryReadReplay(Body body);  // a table that is cut short gives the ranks that are there
};

}  // namespace tovrik
