#include <gmock/gmock.h>

#include "tests/networking/online/OnlineTable.h"

namespace tovrik {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct OnlineSearch : OnlineTable {};

TEST_F(OnlineSearch, FindsAnOpenRoomOrMakesOne) {
    Seated& anna = Add("anna");
    anna->StartMatchmaking(120, 10);
    anna->StartMatchmaking(1, 0);  // one is enough
    Pass(5);
    EXPECT_EQ(anna->Status(), NetworkStatus::Searching);
    Pass(10);
    EXPECT_THAT(anna.log, ElementsAre("status 1", "status 2", "found"));
    EXPECT_TRUE(anna->IsHost() && anna->IsRoomPublic());

    Seated& ben = Add("ben");
    ben->StartMatchmaking(120, 60);
    Pass(1);
    EXPECT_THAT(ben.log, ElementsAre("status 1", "status 2", "found"));
    EXPECT_EQ(ben->RoomCode(), anna->RoomCode());
}

TEST_F(OnlineSearch, PassesByVersusRoomsAndThoseJustLeft) {
    Seated& versus = Host("versus", RoomMode::Versus);
    Seated& anna = Add("anna");
    anna->StartMatchmaking(8, 60);
    Pass(7);
    EXPECT_THAT(anna.log, ElementsAre("status 1")) << "though it has been in that room again and again";
    EXPECT_EQ(versus->Players().size(), 1u);
    Pass(2);
    EXPECT_THAT(anna.log, ElementsAre("status 1", "status 0", "timed out"));
}

TEST_F(OnlineSearch, GoesOnOnceAfterACancelledOne) {
    Seated& anna = Add("anna");
    anna->StartMatchmaking(120, 60);
    Pass(1);
    anna->CancelMatchmaking();
    anna->StartMatchmaking(120, 60);
    Pass(1);
    log.Clear();
    Pass(9);
    EXPECT_EQ(log.Count("Tentative de connexion sans suite"), 3);
    anna->CreateRoom(true, RoomMode::Classic);  // as the screen does when it gives up first
    anna.log.clear();
    Pass(130);
    EXPECT_THAT(anna.log, ElementsAre("status 2", "found"));
}

TEST(RoomMemories, AreForgottenInTime) {
    World world;
    LogCapture log;
    AvoidedRooms::Avoid(" fabcs ");
    AvoidedRooms::Avoid(" ");
    RejectedRooms::Remember("A");
    StartedRooms::Remember("A");
    EXPECT_TRUE(AvoidedRooms::IsAvoided("FABCS"));
    world.Update(59);
    EXPECT_TRUE(StartedRooms::Contains("A"));
    world.Update(1);
    EXPECT_FALSE(StartedRooms::Contains("A"));
    world.Update(239);
    EXPECT_TRUE(RejectedRooms::Contains("A"));
    world.Update(1);
    EXPECT_FALSE(RejectedRooms::Contains("A"));
    world.Update(599);
    EXPECT_TRUE(AvoidedRooms::IsAvoided("FABCS"));
    world.Update(1);
    EXPECT_FALSE(AvoidedRooms::IsAvoided("FABCS"));

    AvoidedRooms::MarkLive("FABCS");
    AvoidedRooms::Avoid("FABCS");
    EXPECT_FALSE(AvoidedRooms::IsAvoided("FABCS"));
    RejectedRooms::AtPodium = true;
    RejectedRooms::Remember("A");
    RejectedRooms::AtPodium = false;
    EXPECT_FALSE(RejectedRooms::Contains("A"));
    AvoidedRooms::ResetState();
}

}  // namespace
}  // namespace tovrik
