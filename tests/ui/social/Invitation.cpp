#include "backend/ReferralReward.h"
#include "engine/interface/Widgets.h"
#include "tests/FakeDevice.h"
#include "tests/FakeFriends.h"
#include "tests/Texts.h"
#include "tests/backend/BackendFixture.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/social/InviteFriendPanel.h"

namespace tovrik {

struct FriendInvitation : BackendFixture {
    static constexpr const char *Call = "Doriv.php?action=InviteFriend", *Cancel = "Doriv.php?action=CancelInvite";
    Interface screen;
    FakeFriends platform;
    std::shared_ptr<FakeDevice> device = std::make_shared<FakeDevice>();

    FriendInvitation() {
        ShowTextsIn("en");
        SetDevice(device);
        Deployment::SetForTests({.backendBaseUrl = server.Url(), .desktopStorePageUrl = "https://store.example/game"});
        // What the backend knew before the invitation is answered after it, but before the chat opens: seconds pass
        // much faster here than at the backend.
        server.Inject({.operation = "DorivDiscord.php?PlayerConnected=1", .times = 1, .stallSeconds = 0.1});
        SignIn("Anna");
        platform.friends = {{"1", "Éloïse"}, {"2", "MELODY", true}, {"3", "Ben"}};
        FriendServices::Set(&platform);
        InviteFriendPanel::Open();
    }

    static Node* Part(const char* name) { return InviteFriendPanel::Instance()->node->FindNode(name); }
    static std::string Message() { return Part("Message")->Find<Label>()->Text(); }
    static std::string Caption() {
        return Part("Confirm")->IsActive() ? Part("Confirm")->Find<Label>(In::Children)->Text() : "";
    }
    void Press(const char* name) {
        Frame();
        screen.Click(Part(name)->rect);
    }
    template <class... Names> static std::string T(const char* key, const Names&... names) {
        return Localized::Format(key, names...);
    }
};

TEST_F(FriendInvitation, FindsFriendsWhateverTheirAccents) {
    const auto seen = [&](const char* search) {
        Part("Search")->Find<InputField>()->SetText(search);
        screen.Update();
        std::string names;
        for (const auto& row : Part("List")->ChildList())
            if (row->IsActive()) names += row->Find<Label>(In::Children)->Text() + " ";
        return names;
    };
    EXPECT_EQ(seen("elo"), "Éloïse MELODY ");
    EXPECT_EQ(seen(" "), "Éloïse MELODY Ben ");
    EXPECT_EQ(seen("x"), "");
}

TEST_F(FriendInvitation, CopiesAMessageAndOpensTheChat) {
    Press("Friend_3");
    Press("Friend_3");
    EXPECT_FALSE(Part("Confirm")->rect->IsInteractable()) << "the second press takes the choice back";
    Press("Friend_3");
    Press("Confirm");
    Press("Confirm");
    Settle();
    EXPECT_EQ(server.Requests(Call), 1);
    EXPECT_EQ(Sent(Call, "friendSteamId"), "3");
    EXPECT_EQ(device->clipboard, T("referral.dmMessage", "https://store.example/game"));
    EXPECT_EQ(Message(), T("referral.dmOpening"));
    EXPECT_EQ(platform.chat, "");
    Frame(InviteFriendPanel::ChatDelaySeconds + 0.1);
    Frame();
    EXPECT_EQ(platform.chat, "3");
    EXPECT_EQ(Message(), T("referral.dmOpened", "Ben"));

    InviteFriendPanel::Instance()->Close();
    InviteFriendPanel::Open();
    EXPECT_EQ(Message(), T("referral.waiting", "Ben"));
    server.Inject({.operation = Cancel, .times = 1, .status = 500, .body = ""});
    for (const char* outcome : {"referral.cancelFailed", "referral.pick"}) {
        Press("Confirm");
        Frame();
        screen.Click(ConfirmDialog::Instance()->node->FindNode("Confirm")->rect);
        Settle();
        EXPECT_EQ(Message(), T(outcome));
    }
    EXPECT_EQ(ReferralReward::PendingFriend(), "");
    EXPECT_TRUE(Part("List")->IsActive());
}

TEST_F(FriendInvitation, ARefusalKeepsWhatWasChosen) {
    const BackendAccount ben = server.AddAccount({.handle = "Ben"});
    platform.friends = {{ben.id, "Ben"}};
    InviteFriendPanel::Instance()->Close();
    InviteFriendPanel::Open();
    const std::string row = "Friend_" + ben.id;
    Press(row.c_str());
    server.Inject({.operation = Call, .times = 1, .status = 500, .body = ""});
    for (const std::string& reason : {T("referral.failed"), T("referral.alreadyPlayer", "Ben")}) {
        Press("Confirm");
        Settle();
        EXPECT_EQ(Message(), reason);
        EXPECT_TRUE(Part("Confirm")->rect->IsInteractable()) << "another try is a press away";
    }
}

TEST_F(FriendInvitation, OneRequestAtATimeEvenIfThePanelIsOpenedAnew) {
    Press("Friend_3");
    Press("Confirm");
    InviteFriendPanel::Instance()->Close();
    InviteFriendPanel::Open();
    Press("Friend_1");
    EXPECT_EQ(Caption(), T("common.searching"));
    Press("Confirm");
    Settle();
    EXPECT_EQ(server.Requests(Call), 1);
    EXPECT_EQ(Message(), T("referral.waiting", "Ben"));
    EXPECT_EQ(device->clipboard, "") << "nobody would know of it";
}

TEST_F(FriendInvitation, SaysWhyNobodyCanBeInvited) {
    const auto told = [] {
        InviteFriendPanel::Instance()->Close();
        InviteFriendPanel::Open();
        return Message() + Caption();
    };
    platform.friends.clear();
    EXPECT_EQ(told(), T("referral.noFriends"));
    FriendServices::Set(nullptr);
    EXPECT_EQ(told(), T("referral.noSteam"));
    ReferralReward::ApplyServerState(true, "3");
    EXPECT_EQ(Message() + Caption(), T("referral.done"));
}

}  // namespace tovrik
