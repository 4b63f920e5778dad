#include <cmath>
#include <gmock/gmock.h>
#include <stdexcept>

#include "audio/TakeCodec.h"
#include "audio/WavCodec.h"
#include "engine/base/Binary.h"
#include "engine/base/Log.h"
#include "networking/online/LobbyMessages.h"
#include "networking/online/RoundMessages.h"

namespace tovrik {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

ByteList Wav(double seconds, int rate = 16'000) {
    std::vector<float> tone(std::size_t(seconds * rate));
    for (std::size_t i = 0; i < tone.size(); ++i) tone[i] = 0.5f * float(std::sin(double(i) * 0.2));
    return WavCodec::Encode(AudioSamples::Make(std::move(tone), rate));
}

ByteList Ints(std::initializer_list<std::int32_t> values) {
    BinaryWriter out;
    for (const std::int32_t value : values) out.Int32(value);
    return out.Take();
}

template <class T> T Sure(std::optional<T> read) {
    if (!read) throw std::runtime_error("nothing could be read");
    return std::move(*read);
}

template <class Read> void ExpectRefusedWhenCut(std::span<const std::uint8_t> body, Read read) {
    for (std::size_t size = 0; size < body.size(); ++size)
        EXPECT_FALSE(read(body.first(size))) << size << " of " << body.size() << " bytes";
}

}  // namespace

TEST(RoundMessages, ATakeTravelsPackedAndArrivesAsWav) {
    const ByteList wav = Wav(1), packed = RoundMessages::Pack(wav);
    EXPECT_LT(packed.size(), wav.size() / 3);
    const ByteList body = RoundMessages::WriteTake({.token = 7, .round = 2, .audio = packed});
    const auto take = Sure(RoundMessages::TryReadTake(body));
    EXPECT_EQ(take.token, 7);
    EXPECT_EQ(take.round, 2);
    EXPECT_EQ(RoundMessages::Unpack(take.audio), TakeCodec::RoundTrip(wav));
    ExpectRefusedWhenCut(std::span(body).first(RoundMessages::TakeHeaderBytes), RoundMessages::TryReadTake);
}

TEST(RoundMessages, ASilentTakeIsItsHeaderAlone) {
    const ByteList body = RoundMessages::WriteTake({.token = 0, .round = 0, .audio = RoundMessages::Pack({})});
    EXPECT_THAT(body, SizeIs(8));
    EXPECT_THAT(RoundMessages::Unpack(Sure(RoundMessages::TryReadTake(body)).audio), IsEmpty());
    EXPECT_FALSE(RoundMessages::TryReadTake(Ints({-1, 0})));
    EXPECT_FALSE(RoundMessages::TryReadTake(Ints({0, -1})));
}

TEST(RoundMessages, ATakeThatCannotBePackedTravelsAsItIs) {
    const LogCapture log;
    const ByteList strange{'R', 'I', 'F', 'F', 1, 2, 3};
    EXPECT_EQ(RoundMessages::Pack(strange), strange);
    EXPECT_TRUE(log.Has("Prise illisible a la compression"));
    EXPECT_EQ(RoundMessages::Unpack(strange), strange);
}

TEST(RoundMessages, BrokenOrEndlessTakesCountAsAbsent) {
    const LogCapture log;
    ByteList cut = RoundMessages::Pack(Wav(1));
    cut.resize(cut.size() / 2);
    EXPECT_THAT(RoundMessages::Unpack(cut), IsEmpty());
    EXPECT_THAT(RoundMessages::Unpack(RoundMessages::Pack(Wav(61, 1000))), IsEmpty());
    EXPECT_EQ(log.Count("Prise compacte illisible"), 2);
    EXPECT_THAT(RoundMessages::Unpack(Wav(61, 1000)), IsEmpty());
    EXPECT_THAT(RoundMessages::Unpack(Wav(1, 10)), IsEmpty());
}

TEST(RoundMessages, AScoreMayLackItsPerformance) {
    const RoundMessages::Score score{.token = 3, .round = 1, .finalScore = 88, .performance = 70};
    EXPECT_EQ(RoundMessages::TryReadScore(RoundMessages::WriteScore(score)), score);
    EXPECT_EQ(Sure(RoundMessages::TryReadScore(Ints({3, 1, 88}))).performance, -1);
    ExpectRefusedWhenCut(Ints({3, 1, 88}), RoundMessages::TryReadScore);
}

TEST(RoundMessages, RoundSoundsAreSixtyFourAtMost) {
    std::string problem;
    const auto read = [&](std::span<const std::uint8_t> body) {
        return RoundMessages::TryReadRoundSounds(body, problem);
    };
    RoundMessages::RoundSounds sounds{.seed = -5, .ids = std::vector<std::string>(64, "é")};
    const ByteList body = RoundMessages::WriteRoundSounds(sounds);
    EXPECT_EQ(Sure(read(body)).seed, -5);
    EXPECT_EQ(Sure(read(body)).ids, sounds.ids);
    ExpectRefusedWhenCut(body, read);
    sounds.ids.emplace_back();
    EXPECT_FALSE(read(RoundMessages::WriteRoundSounds(sounds)));
    EXPECT_EQ(problem, "compte de sons hors bornes (65)");
    EXPECT_FALSE(read(Ints({0, -1})));
}

TEST(LobbyMessages, ThemesRulesAndTeamsComeBackTheSame) {
    std::vector<std::string> themes(256, "animals|12|ab");
    const ByteList most = LobbyMessages::WriteThemes(themes);
    EXPECT_EQ(LobbyMessages::TryReadThemes(most), themes);
    ExpectRefusedWhenCut(most, LobbyMessages::TryReadThemes);
    themes.emplace_back();
    EXPECT_FALSE(LobbyMessages::TryReadThemes(LobbyMessages::WriteThemes(themes)));

    const TableRules rules{.roundCount = 3, .wheelEnabled = false, .shuffleOrder = true, .halloweenEnabled = false};
    ByteList body = LobbyMessages::WriteRules(rules);
    EXPECT_EQ(LobbyMessages::TryReadRules(body), rules);
    body.pop_back();  // as older versions wrote them
    EXPECT_TRUE(Sure(LobbyMessages::TryReadRules(body)).halloweenEnabled);
    ExpectRefusedWhenCut(body, LobbyMessages::TryReadRules);

    const std::vector<TeamSide> teams{TeamSide::Red, TeamSide::None, TeamSide::Blue};
    body = LobbyMessages::WriteTeams(teams);
    EXPECT_EQ(LobbyMessages::TryReadTeams(body), teams);
    ExpectRefusedWhenCut(body, LobbyMessages::TryReadTeams);
    body.back() = 3;
    EXPECT_EQ(Sure(LobbyMessages::TryReadTeams(body)).back(), TeamSide::None);
    EXPECT_FALSE(LobbyMessages::TryReadTeams(LobbyMessages::WriteTeams(std::vector(11, TeamSide::Red))));
}

TEST(LobbyMessages, ReadinessIsAReportOrATable) {
    const ByteList report = LobbyMessages::WriteReadiness(LobbyMessages::ReadinessReport{2, {"a", "b"}});
    const auto read = std::get<LobbyMessages::ReadinessReport>(Sure(LobbyMessages::TryReadReadiness(report)));
    EXPECT_EQ(read.rank, 2);
    EXPECT_THAT(read.missing, ElementsAre("a", "b"));
    ExpectRefusedWhenCut(report, LobbyMessages::TryReadReadiness);

    const LobbyMessages::ReadinessTable table{.ranks = {3, 1}, .names = {{3, {"a"}}}};
    const ByteList body = LobbyMessages::WriteReadiness(table);
    EXPECT_EQ(std::get<LobbyMessages::ReadinessTable>(Sure(LobbyMessages::TryReadReadiness(body))), table);
    ExpectRefusedWhenCut(body, LobbyMessages::TryReadReadiness);
    EXPECT_TRUE(std::holds_alternative<LobbyMessages::Unusable>(Sure(LobbyMessages::TryReadReadiness(Ints({-1, 65})))));
}

// A list above 128 names reads as empty and leaves its texts unread, which would spoil all that follows in a table.
TEST(LobbyMessages, NoMoreNamesAreWrittenThanAreRead) {
    const LobbyMessages::ReadinessTable table{.ranks = {0, 1}, .names = {{0, LobbyMessages::Texts(200, "x")}}};
    const auto back = std::get<LobbyMessages::ReadinessTable>(
        Sure(LobbyMessages::TryReadReadiness(LobbyMessages::WriteReadiness(table))));
    EXPECT_EQ(back.ranks, table.ranks);
    EXPECT_THAT(back.names.at(0), SizeIs(128));

    const auto report = Sure(LobbyMessages::TryReadReadiness(Ints({4, 200})));
    EXPECT_THAT(std::get<LobbyMessages::ReadinessReport>(report).missing, IsEmpty());
}

TEST(LobbyMessages, WheelChoicesAndReplayWishes) {
    const ByteList choice = LobbyMessages::WriteWheel(LobbyMessages::WheelChoice{1, -1});
    EXPECT_EQ(std::get<LobbyMessages::WheelChoice>(Sure(LobbyMessages::TryReadWheel(choice))).target, -1);
    ExpectRefusedWhenCut(choice, LobbyMessages::TryReadWheel);
    const ByteList table = LobbyMessages::WriteWheel(LobbyMessages::WheelTable{-2, 3});
    EXPECT_THAT(std::get<LobbyMessages::WheelTable>(Sure(LobbyMessages::TryReadWheel(table))), ElementsAre(-2, 3));
    ExpectRefusedWhenCut(table, LobbyMessages::TryReadWheel);

    const ByteList wish = LobbyMessages::WriteReplay(LobbyMessages::ReplayWish());
    EXPECT_EQ(wish, Ints({0}));
    EXPECT_TRUE(std::holds_alternative<LobbyMessages::ReplayWish>(Sure(LobbyMessages::TryReadReplay(wish))));
    ExpectRefusedWhenCut(wish, LobbyMessages::TryReadReplay);
    const auto replay = [](const ByteList& body) {
        return std::get<LobbyMessages::ReplayTable>(Sure(LobbyMessages::TryReadReplay(body)));
    };
    EXPECT_THAT(replay(LobbyMessages::WriteReplay(LobbyMessages::ReplayTable{0, 4})), ElementsAre(0, 4));
    EXPECT_THAT(replay(Ints({-1, 5})), IsEmpty());
    EXPECT_THAT(replay(Ints({-1, 5, 2})), ElementsAre(2));
}

}  // namespace tovrik
