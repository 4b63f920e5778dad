#include "networking/RoomInfos.h"

#include "core/Deployment.h"
#include "engine/base/Text.h"
#include "engine/web/Http.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

struct RoomsOfTheBrowser : CleanProcess {
    World world;
    int changes = 0;
    Subscription heard;
    RoomsOfTheBrowser() {
        RoomInfos::ResetState();
        heard = RoomInfos::Changed.On([this] { ++changes; });
    }
    ~RoomsOfTheBrowser() override { RoomInfos::ResetState(); }
};

TEST_F(RoomsOfTheBrowser, AreFoundUnderBothTheirCodes) {
    RoomInfos::Apply({{.roomCode = "EABCDE", .hostId = "7", .hostName = "Ada", .description = "Birds"},
                      {.roomCode = "eabcde", .hostName = "Bob"},
                      {.hostName = "nobody's"}});
    EXPECT_EQ(RoomInfos::HostName("abcde"), "Ada");
    EXPECT_EQ(RoomInfos::Description("EABCDE"), "Birds");
    EXPECT_FALSE(RoomInfos::Find("BCDE"));
    EXPECT_FALSE(RoomInfos::Find(""));
    EXPECT_FALSE(RoomInfos::IsFriendHost(RoomInfos::Find("ABCDE")));

    RoomInfos::Simulate({{.roomCode = "abcde", .hostName = "Eve", .simulatedFriend = true}});
    EXPECT_EQ(RoomInfos::HostName("ABCDE"), "Eve");
    EXPECT_TRUE(RoomInfos::IsFriendHost(RoomInfos::Find("ABCDE")));
}

TEST_F(RoomsOfTheBrowser, TellOnlyWhatIsNew) {
    RoomInfos::Entry entry{.roomCode = "ABCDE", .hostName = "Ada", .description = "Birds"};
    RoomInfos::Apply({entry});
    entry.roomCode = "abcde";
    RoomInfos::Apply({entry});
    RoomInfos::Apply({});
    RoomInfos::SetLocal("ABCDE", "Ada", "Birds");
    RoomInfos::SetLocal("", "Ada", "Cows");
    EXPECT_EQ(changes, 1);
    RoomInfos::SetLocal("ABCDE", "Ada", "Cows");
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(RoomInfos::Description("abcde"), "Cows");
}

// The browser asks in every frame.
TEST_F(RoomsOfTheBrowser, UnknownRoomsAreAskedForAFewTimes) {
    Deployment::SetForTests({.backendBaseUrl = "http://127.0.0.1:1/"});
    std::vector<double> asked;
    Http::SetResponder([&](const HttpRequest&) -> std::optional<HttpOutcome> {
        asked.push_back(world.realTime);
        return HttpOutcome{.kind = HttpOutcome::Kind::HttpError, .status = 500};
    });
    RoomListing room;
    room.sessionName = "ABCDE";
    for (int frame = 0; frame < 300; ++frame) {
        world.Update(0.1);
        RoomInfos::RefreshMissing({room});
    }
    EXPECT_EQ(asked.size(), 6U);
    for (std::size_t i = 1; i < asked.size(); ++i) EXPECT_NEAR(asked[i] - asked[i - 1], 2, 0.11);
    RoomInfos::Refresh(false);
    EXPECT_EQ(asked.size(), 6U);
    RoomInfos::Refresh(true);
    world.Update(30.1);
    RoomInfos::Refresh(false);
    EXPECT_EQ(asked.size(), 8U);
    Http::SetResponder({});
    Deployment::ResetState();
}

// A request holds a hundred.
TEST_F(RoomsOfTheBrowser, EachRoomOfALongListIsAskedFor) {
    Deployment::SetForTests({.backendBaseUrl = "http://127.0.0.1:1/"});
    int requests = 0;
    Http::SetResponder([&](const HttpRequest& request) -> std::optional<HttpOutcome> {
        ++requests;
        std::string rooms;
        for (const std::string& code : Split(ReplaceAll(request.url, "%2C", ","), ','))
            rooms += (rooms.empty() ? "" : ",") + (R"({"roomCode":")" + code.substr(code.rfind('=') + 1)) +
                     R"(","hostName":"Ada"})";
        return HttpOutcome{
            .kind = HttpOutcome::Kind::Success, .status = 200, .body = R"({"success":true,"rooms":[)" + rooms + "]}"};
    });
    std::vector<RoomListing> listed(250);
    for (int i = 0; i < 250; ++i) listed[std::size_t(i)].sessionName = "R" + std::to_string(1000 + i);
    for (int frame = 0; frame < 100; ++frame) {
        RoomInfos::RefreshMissing(listed);
        world.Update(0.1);
    }
    EXPECT_EQ(requests, 3);
    for (const RoomListing& room : listed) ASSERT_EQ(RoomInfos::HostName(room.sessionName), "Ada") << room.sessionName;
    Http::SetResponder({});
    Deployment::ResetState();
}

TEST_F(RoomsOfTheBrowser, DescriptionsAreOneShortLine) {
    EXPECT_EQ(RoomInfos::Clean(" deux\t  mots \n"), "deux mots");
    EXPECT_EQ(RoomInfos::Clean("🎤 a🎤b"), "ab");
    EXPECT_EQ(RoomInfos::Clean(std::string(60, 'x')), std::string(40, 'x'));
    EXPECT_EQ(RoomInfos::Clean(""), "");
}

}  // namespace
}  // namespace tovrik
