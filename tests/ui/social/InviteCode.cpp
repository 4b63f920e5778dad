#include "backend/ReferralReward.h"
#include "engine/interface/Widgets.h"
#include "tests/FakeDevice.h"
#include "tests/Texts.h"
#include "tests/backend/BackendFixture.h"
#include "ui/social/InviteCodePanel.h"

namespace tovrik {

constexpr const char *ShareCode = "DorivInvite.php?action=ShareInviteCode",
                     *RedeemCode = "DorivInvite.php?action=RedeemInviteCode";

struct InviteCodes : BackendFixture {
    Interface screen;
    std::shared_ptr<FakeDevice> phone = std::make_shared<FakeDevice>();
    InviteCodes() {
        SetDevice(phone);
        ShowTextsIn("en");
        Deployment::SetForTests({.backendBaseUrl = server.Url(), .mobileLinksUrl = "https://play.example/get"});
        SignIn("Anna");
    }
    ~InviteCodes() override { SetDevice(nullptr); }

    void Open() {
        InviteCodePanel::Open();
        Settle();
    }
    static Node* Part(const std::string& path) {
        return InviteCodePanel::Instance()->node->Child("Canvas/Window/Column/" + path);
    }
    static std::string Text(const std::string& path) {
        return Part(path)->IsActive() ? Part(path)->Find<Label>()->Text() : "";
    }
    static std::string T(const char* key) { return Localized::Get(key); }
    static InputField& Field() { return *Part("Redeem/Line/Input")->Find<InputField>(); }
    void Press(const std::string& path) { screen.Click(Part(path)->rect); }
    void Redeem(const std::string& code) {
        Field().SetText("");
        Field().Type(code);
        Press("Redeem/Line/Redeem");
        Settle();
    }
};

TEST_F(InviteCodes, AreSharedOnceHoweverOftenOnePresses) {
    Open();
    const std::string code = Text("Invite/Code");
    EXPECT_EQ(code.size(), InviteCodePanel::CodeLength);
    Press("Invite/Share");
    EXPECT_EQ(Text("Invite/Status"), T("inviteCode.working"));
    Press("Invite/Share");
    Settle();
    EXPECT_EQ(server.Requests(ShareCode), 1);
    ASSERT_EQ(phone->shared.size(), 1u);
    EXPECT_EQ(phone->shared[0], Localized::Format("inviteCode.message", "https://play.example/get", code));
    EXPECT_EQ(Text("Invite/Status"), T("inviteCode.shared"));

    phone->canShare = false;
    Press("Invite/Share");
    Settle();
    EXPECT_EQ(phone->clipboard, phone->shared[0]);
    EXPECT_EQ(Text("Invite/Status"), T("inviteCode.copied"));

    server.Inject({.operation = ShareCode, .status = 500});
    Press("Invite/Share");
    Settle();
    EXPECT_EQ(Text("Invite/Status"), T("inviteCode.shareFailed"));
    EXPECT_TRUE(Part("Invite/Share")->rect->IsInteractable()) << "for another try";

    ReferralReward::ApplyServerState(true, "");
    EXPECT_FALSE(Part("Invite/Share")->IsActive());
    EXPECT_EQ(Text("Invite/Body"), T("inviteCode.inviteDone"));
    EXPECT_EQ(Text("Invite/Code"), code);
}

TEST_F(InviteCodes, AFriendsCodeIsRedeemedOnce) {
    Open();
    Redeem("ab-c 12");
    EXPECT_EQ(Field().Text(), "ABC12");
    EXPECT_EQ(Text("Redeem/Status"), T("inviteCode.redeemShort"));
    EXPECT_EQ(server.Requests(RedeemCode), 0);
    Redeem("ab-c 12x9");
    EXPECT_EQ(Sent(RedeemCode, "code"), "ABC12X");
    EXPECT_EQ(Text("Redeem/Status"), T("inviteCode.redeemUnknown"));
    EXPECT_EQ(Field().Text(), "ABC12X") << "for another try";

    Redeem("milou7");
    EXPECT_EQ(Text("Redeem/Status"), T("inviteCode.redeemOk"));
    const std::string thanks = Localized::Format("inviteCode.redeemDone", "MILOU7");
    EXPECT_EQ(Text("Redeem/Body"), thanks);
    EXPECT_FALSE(Field().node->IsActive());
    InviteCodePanel::Instance()->Close();
    Open();
    EXPECT_EQ(Text("Redeem/Body"), thanks);
    EXPECT_EQ(Text("Redeem/Status"), "");
}

TEST_F(InviteCodes, ACodeThatWasRedeemedUnheardIsNamed) {
    Open();
    server.Inject({.operation = RedeemCode, .times = 1, .hangUp = true});
    server.Inject({.operation = "DorivInvite.php?action=GetInviteCode", .times = 1, .status = 503});
    Redeem("MILOU7");
    EXPECT_EQ(Text("Redeem/Status"), T("inviteCode.unreachable"));
    Redeem("MILOU7");
    EXPECT_EQ(Text("Redeem/Body"), Localized::Format("inviteCode.redeemDone", "MILOU7"));
}

TEST_F(InviteCodes, EveryRefusalSaysWhy) {
    Open();
    for (const auto& [reason, text] : {std::pair{"used", T("inviteCode.redeemUsed")},
                                       {"self", T("inviteCode.redeemSelf")},
                                       {"already", T("inviteCode.redeemAlready")},
                                       {"tooOld", Localized::Format("inviteCode.redeemTooOld", 7)},
                                       {"sameDevice", T("inviteCode.redeemSameDevice")},
                                       {"full moon", T("inviteCode.unreachable")}}) {
        server.Inject({.operation = RedeemCode,
                       .times = 1,
                       .body = std::string(R"({"success":false,"reason":")") + reason + "\"}"});
        Redeem("MILOU7");
        EXPECT_EQ(Text("Redeem/Status"), text);
    }
}

// What was asked before the panel closed tells nothing about the one that is open now.
TEST_F(InviteCodes, ALateAnswerOpensNoShareSheet) {
    Open();
    Press("Invite/Share");
    InviteCodePanel::Instance()->Close();
    InviteCodePanel::Open();
    EXPECT_TRUE(Part("Invite/Share")->rect->IsInteractable());
    Settle();
    EXPECT_TRUE(phone->shared.empty());
    EXPECT_EQ(Text("Invite/Status"), "");

    const std::string annas = Text("Invite/Code");
    InviteCodePanel::Instance()->Close();
    SignIn("Ben");
    InviteCodePanel::Open();
    EXPECT_EQ(Text("Invite/Code"), "") << "not Anna's";
    Settle();
    EXPECT_NE(Text("Invite/Code"), annas);
}

}  // namespace tovrik
