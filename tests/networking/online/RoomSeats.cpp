#include "networking/online/RoomSeats.h"

#include <gmock/gmock.h>

namespace tovrik {
namespace {

using testing::ElementsAre;

std::vector<std::string> IdsOf(const RoomSeats& seats) {
    std::vector<std::string> ids;
    for (const TovrikPlayerRef& player : seats.Players()) ids.push_back(player->id);
    return ids;
}

TEST(RoomSeats, FollowTheTokensAndSimulatedPlayersMakeRoom) {
    RoomSeats seats;
    const auto seat = [&](const char* id, int token) {
        seats.Seat(std::make_shared<TovrikPlayer>(id, id, token == 7, false), token);
    };
    seat("anna", 7);
    seats.SeatSimulated();
    const TovrikPlayerRef second = seats.SeatSimulated();
    seat("cleo", 9);
    seat("ben", 3);
    EXPECT_THAT(IdsOf(seats), ElementsAre("ben", "anna", "cleo", "dev-0", "dev-1"));
    EXPECT_EQ(seats.LocalRank(), 1);
    EXPECT_EQ(seats.RankOfAccount("cleo"), 2);
    EXPECT_EQ(seats.RankOf(seats.TokenOf(4)), 4);
    EXPECT_EQ(seats.TokenOf(4), second->seat);
    EXPECT_EQ(second->avatarIndex, 4) << "each has the looks of its place";

    EXPECT_EQ(seats.TakeOut(0)->id, "ben");
    EXPECT_EQ(second->avatarIndex, 3);
    EXPECT_EQ(seats.RankOf(3), RoomSeats::Nobody);
    EXPECT_EQ(seats.TokenOf(4), RoomSeats::Nobody);
    EXPECT_EQ(seats.SimulatedCount(), 2);
    EXPECT_EQ(seats.Clear().size(), 4u);
    EXPECT_EQ(seats.Count() + seats.SimulatedCount(), 0);
}

}  // namespace
}  // namespace tovrik
