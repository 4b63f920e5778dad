#include "networking/online/LobbyMessages.h"

#include <algorithm>

#include "engine/base/Binary.h"

namespace tovrik {

namespace {

constexpr std::int32_t TableMarker = -1;

std::int32_t CountOf(const auto& list) { return static_cast<std::int32_t>(list.size()); }

void WriteInts(BinaryWriter& out, const std::vector<int>& values) {
    out.Int32(CountOf(values));
    for (const int value : values) out.Int32(value);
}

void WriteNames(BinaryWriter& out, const LobbyMessages::Texts& names) {
    const std::size_t count = std::min(names.size(), LobbyMessages::MostNames);
    out.Int32(static_cast<std::int32_t>(count));
    for (std::size_t i = 0; i < count; ++i) out.Text(names[i]);
}

LobbyMessages::Texts ReadTexts(BinaryReader& in, int count) {
    LobbyMessages::Texts texts;
    for (int i = 0; i < count && !in.HasFailed(); ++i) texts.push_back(in.Text());
    return texts;
}

// The texts behind a count that is out of bounds stay unread.
LobbyMessages::Texts ReadNames(BinaryReader& in) {
    const int count = in.Int32();
    return count > static_cast<int>(LobbyMessages::MostNames) ? LobbyMessages::Texts() : ReadTexts(in, count);
}

template <class Result, class Value> std::optional<Result> Whole(const BinaryReader& in, Value value) {
    if (in.HasFailed()) return {};
    return Result(std::move(value));
}

}  // namespace

ByteList LobbyMessages::WriteThemes(const Texts& entries) {
    BinaryWriter out;
    out.Int32(CountOf(entries));
    for (const std::string& entry : entries) out.Text(entry);
    return out.Take();
}

std::optional<LobbyMessages::Texts> LobbyMessages::TryReadThemes(Body body) {
    BinaryReader in(body);
    const int count = in.Int32();
    if (count < 0 || count > MostThemes) return {};
    return Whole<Texts>(in, ReadTexts(in, count));
}

ByteList LobbyMessages::WriteRules(const TableRules& rules) {
    BinaryWriter out;
    out.Int32(rules.roundCount);
    for (const bool rule : {rules.wheelEnabled, rules.soundWhileRecording, rules.shuffleOrder, rules.halloweenEnabled})
        out.Bool(rule);
    return out.Take();
}

std::optional<TableRules> LobbyMessages::TryReadRules(Body body) {
    BinaryReader in(body);
    TableRules rules;
    rules.roundCount = in.Int32();
    rules.wheelEnabled = in.Bool();
    rules.soundWhileRecording = in.Bool();
    rules.shuffleOrder = in.Bool();
    rules.halloweenEnabled = in.Left() == 0 || in.Bool();
    return Whole<TableRules>(in, rules);
}

ByteList LobbyMessages::WriteTeams(const std::vector<TeamSide>& sides) {
    BinaryWriter out;
    out.Int32(CountOf(sides));
    for (const TeamSide side : sides) out.Byte(static_cast<std::uint8_t>(side));
    return out.Take();
}

std::optional<std::vector<TeamSide>> LobbyMessages::TryReadTeams(Body body) {
    BinaryReader in(body);
    const int count = in.Int32();
    if (count < 0 || count > MostTeamRanks) return {};
    std::vector<TeamSide> sides;
    for (int i = 0; i < count; ++i) {
        const auto side = TeamSide(in.Byte());
        sides.push_back(side == TeamSide::Blue || side == TeamSide::Red ? side : TeamSide::None);
    }
    return Whole<std::vector<TeamSide>>(in, std::move(sides));
}

ByteList LobbyMessages::WriteReadiness(const ReadinessReport& report) {
    BinaryWriter out;
    out.Int32(report.rank);
    WriteNames(out, report.missing);
    return out.Take();
}

ByteList LobbyMessages::WriteReadiness(const ReadinessTable& table) {
    BinaryWriter out;
    out.Int32(TableMarker);
    out.Int32(CountOf(table.ranks));
    for (const int rank : table.ranks) {
        const auto names = table.names.find(rank);
        out.Int32(rank);
        WriteNames(out, names == table.names.end() ? Texts() : names->second);
    }
    return out.Take();
}

std::optional<LobbyMessages::Readiness> LobbyMessages::TryReadReadiness(Body body) {
    BinaryReader in(body);
    const int rank = in.Int32();
    if (rank >= 0) return Whole<Readiness>(in, ReadinessReport{rank, ReadNames(in)});
    const int count = in.Int32();
    if (count < 0 || count > MostTableRanks) return Unusable();
    ReadinessTable table;
    for (int i = 0; i < count && !in.HasFailed(); ++i) {
        table.ranks.push_back(in.Int32());
        if (Texts names = ReadNames(in); !names.empty()) table.names[table.ranks.back()] = std::move(names);
    }
    return Whole<Readiness>(in, std::move(table));
}

ByteList LobbyMessages::WriteWheel(const WheelChoice& choice) {
    BinaryWriter out;
    out.Int32(choice.chooser);
    out.Int32(choice.target);
    return out.Take();
}

ByteList LobbyMessages::WriteWheel(const WheelTable& targets) {
    BinaryWriter out;
    out.Int32(TableMarker);
    WriteInts(out, targets);
    return out.Take();
}

std::optional<LobbyMessages::Wheel> LobbyMessages::TryReadWheel(Body body) {
    BinaryReader in(body);
    const int chooser = in.Int32();
    if (chooser >= 0) return Whole<Wheel>(in, WheelChoice{chooser, in.Int32()});
    const int count = in.Int32();
    if (count < 0 || count > MostTableRanks) return Unusable();
    WheelTable targets;
    for (int i = 0; i < count; ++i) targets.push_back(in.Int32());
    return Whole<Wheel>(in, std::move(targets));
}

ByteList LobbyMessages::WriteReplay(ReplayWish) {
    BinaryWriter out;
    out.Int32(0);
    return out.Take();
}

ByteList LobbyMessages::WriteReplay(const ReplayTable& ranks) {
    BinaryWriter out;
    out.Int32(TableMarker);
    WriteInts(out, ranks);
    return out.Take();
}

std::optional<LobbyMessages::Replay> LobbyMessages::TryReadReplay(Body body) {
    BinaryReader in(body);
    const int first = in.Int32();
    if (in.HasFailed()) return {};
    if (first != TableMarker) return ReplayWish();
    ReplayTable ranks;
    const int count = in.Int32();
    while (CountOf(ranks) < count && in.Left() >= sizeof(std::int32_t)) ranks.push_back(in.Int32());
    return ranks;
}

}  // namespace tovrik
