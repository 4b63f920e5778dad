#include "backend/DiscordReward.h"
#include "core/audio/AudioManager.h"
#include "core/native/WebPage.h"
#include "engine/device/AppPlatform.h"
#include "engine/interface/Markup.h"
#include "networking/DiscordService.h"
#include "tests/FakeDevice.h"
#include "tests/ui/flow/FlowFixture.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/social/DiscordPanel.h"

namespace tovrik {

struct FakeDiscord final : IDiscordService {
    bool isAvailable = true, isBusy = false;
    std::string status, asked;
    bool IsAvailable() const override { return isAvailable; }
    bool IsBusy() const override { return isBusy; }
    std::string StatusKey() const override { return status; }
    void Login() override { asked += "login "; }
    void OpenServer() override { asked += "server "; }
    void Verify() override { asked += "verify "; }
    void Unlink() override { asked += "unlink "; }
};

struct Discord : FlowFixture {
    FakeDiscord service;
    std::shared_ptr<FakeDevice> phone = std::make_shared<FakeDevice>();
    Discord() {
        SetDevice(phone);
        Deployment::SetForTests({.discordInviteUrl = "https://discord.example/moo"});
        DiscordServices::Set(&service);
        DiscordPanel::Install();
    }
    ~Discord() override {
        SetDevice(nullptr);
        AppPlatform::Reset();
    }
    static Node* Part(const std::string& path) {
        return DiscordPanel::Instance()->node->Child("Canvas/Panel/Column/" + path);
    }
    static std::string Text(const std::string& path) { return Part(path)->Find<Label>()->Text(); }
    static std::string T(const char* key) { return Localized::Get(key); }
    static int Order() { return DiscordPanel::Instance()->node->Child<Canvas>("Canvas")->Get().order; }
    static bool IsUsable(const std::string& path) {
        return Part(path)->IsActive() && Part(path)->rect->IsInteractable();
    }
    void PressPart(const std::string& path) { Press(Part(path)->Find<Button>()); }
};

TEST_F(Discord, LeadsToTheRewardStepByStep) {
    DiscordPanel::Open();
    EXPECT_EQ(Text("Intro"), T("discord.intro"));
    EXPECT_FALSE(IsUsable("Step2/Side/Action") || IsUsable("Footer/Verify"));
    PressPart("Step1/Side/Action");
    service.isBusy = true;
    service.status = "discord.authorizing";
    service.StateChanged.Raise();
    EXPECT_EQ(Text("Status"), T("discord.authorizing"));
    EXPECT_FALSE(IsUsable("Step1/Side/Action"));

    service.isBusy = false;
    service.StateChanged.Raise();
    DiscordReward::MarkLoggedIn("77", "<b>ada");
    EXPECT_EQ(Text("Step1/Words/Title"), Localized::Format("discord.step1Linked", WithoutMarks("<b>ada")));
    EXPECT_EQ(Text("Step1/Side/Status"), T("discord.done"));
    PressPart("Step2/Side/Action");
    PressPart("Footer/Verify");
    EXPECT_EQ(service.asked, "login server verify ");
    DiscordReward::MarkJoined();
    EXPECT_EQ(Text("Intro"), T("discord.introDone"));
    EXPECT_FALSE(IsUsable("Step2/Side/Action") || IsUsable("Footer/Verify"));

    DiscordReward::Unlink();
    EXPECT_EQ(Text("Intro"), T("discord.introRelink"));
    EXPECT_EQ(Text("Step1/Side/Status"), T("discord.pending"));
    service.isAvailable = false;
    service.StateChanged.Raise();
    EXPECT_EQ(Text("Status"), T("discord.unavailable"));
    EXPECT_FALSE(IsUsable("Step1/Side/Action"));
}

TEST_F(Discord, TheFanfareSoundsOnceAlsoWhileThePanelIsClosed) {
    auto* effects = AudioManager::Instance()->node->FindAll<AudioSource>()[1];
    const auto isHeard = [&] {
        const bool was = effects->IsPlaying();
        effects->Stop();
        return was;
    };
    DiscordReward::MarkLoggedIn("77", "ada");
    EXPECT_FALSE(isHeard());
    DiscordReward::MarkJoined();
    EXPECT_TRUE(isHeard());
    DiscordReward::Unlink();
    DiscordReward::MarkLoggedIn("78", "ben");
    DiscordReward::MarkJoined();
    EXPECT_FALSE(isHeard());
}

TEST_F(Discord, AnotherAccountIsAQuestionUnlessAWallIsUp) {
    DiscordReward::MarkLoggedIn("77", "");
    DiscordPanel::Open();
    PressPart("Step1/Side/Action");
    ASSERT_TRUE(IsShown<ConfirmDialog>());
    EXPECT_EQ(service.asked, "");
    Press(ConfirmDialog::Instance()->node->FindNode("Confirm")->Find<Button>());
    EXPECT_EQ(service.asked, "unlink login ");

    ConfirmDialog::BlockOne("", "", "", &DiscordPanel::OpenOrInvite);
    DiscordPanel::Open();
    PressPart("Step1/Side/Action");
    EXPECT_EQ(service.asked, "unlink login unlink login ");
    EXPECT_TRUE(ConfirmDialog::IsWallUp());
}

TEST_F(Discord, CoversWhateverItIsOpenedFrom) {
    for (const auto& [over, order] : {std::pair{29600, 29610}, {29400, 29500}, {0, 29500}}) {
        DiscordPanel::OpenOver(over);
        EXPECT_EQ(Order(), order);
        DiscordPanel::Instance()->Close();
    }
    DiscordPanel::OpenOver(29600);
    DiscordPanel::Open();
    EXPECT_EQ(Order(), 29610);
    ConfirmDialog::BlockOne("", "", "", &DiscordPanel::OpenOrInvite);
    Press(ConfirmDialog::Instance()->node->FindNode("Confirm")->Find<Button>());
    EXPECT_EQ(Order(), DiscordPanel::WallSortingOrder) << "though it was open already";
    BanWallRises.Raise();
    EXPECT_FALSE(IsShown<DiscordPanel>());
}

TEST_F(Discord, WithoutALoginOfItsOwnTheInvitationOpens) {
    const std::vector<std::string> once{DiscordInvite::Url()};
    DiscordReward::MarkLoggedIn("77", "ada");
    DiscordPanel::OpenOrInvite();
    EXPECT_EQ(phone->opened, once);
    DiscordServices::Set(nullptr);
    phone->opened.clear();
    AppPlatform::IsMobile = true;
    DiscordPanel::Open();
    EXPECT_EQ(phone->opened, once);
    EXPECT_FALSE(IsShown<DiscordPanel>());
    AppPlatform::IsMobile = false;
    DiscordPanel::Open();
    EXPECT_EQ(Text("Status"), T("discord.unavailable"));
}

}  // namespace tovrik
