#include "core/session/FriendJoinPreference.h"
#include "core/session/FriendPresenceDirector.h"
#include "core/session/LegalLinks.h"
#include "engine/device/Application.h"
#include "engine/scene/Scenes.h"
#include "tests/FakeFriends.h"
#include "tests/FakeNetwork.h"
#include "tests/Fixtures.h"

namespace tovrik {

struct FriendPresenceTest : CleanProcess {
    FriendPresenceTest() {
        for (const char* scene : {"01_MainMenu", "03_Lobby", "04_Game"}) Scenes::Register(scene, [](Node*) {});
        FriendServices::Set(&friends);
    }
    FakeFriends friends;
    World w;
    FakeNetwork::Installed network;
};

TEST_F(FriendPresenceTest, FriendsLearnOfChangesOnceASecond) {
    using Told = std::vector<std::string>;
    Scenes::LoadNow("01_MainMenu");
    FriendPresenceDirector::Install();
    for (int i = 0; i < 20; ++i) w.Update(0.25);
    EXPECT_EQ(std::exchange(friends.told, {}), Told{"2"});

    Scenes::LoadNow("03_Lobby");
    w.Update(1);
    EXPECT_EQ(friends.told, Told{});
    network->roomCode = "EFAASA";
    w.Update(1);
    FriendJoinPreference::SetAllowed(false);
    EXPECT_EQ(std::exchange(friends.told, {}), (Told{"0EFAASA", "0"}));

    Scenes::LoadNow("04_Game");
    w.Update(1);
    Application::Quitting.Raise();
    EXPECT_EQ(friends.told, (Told{"1", "cleared"}));
}

TEST_F(FriendPresenceTest, LegalLinksComeFromTheDeployment) {
    Deployment::SetForTests({.termsUrl = "https://a/cgu/", .privacyUrl = "https://a/confidentialite/"});
    EXPECT_EQ(LegalLinks::UrlFor("terms"), "https://a/cgu/");
    EXPECT_EQ(LegalLinks::UrlFor("privacy"), "https://a/confidentialite/");
    EXPECT_EQ(LegalLinks::UrlFor("Terms"), "");
    Deployment::ResetState();
}

}  // namespace tovrik
