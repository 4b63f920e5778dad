#include "core/switches/AdminAccess.h"
#include "engine/interface/Markup.h"
#include "engine/interface/Widgets.h"
#include "tests/FakeNetwork.h"
#include "tests/Texts.h"
#include "tests/backend/BackendFixture.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/social/PlayerReportPanel.h"

namespace tovrik {

namespace {

constexpr const char* Report = "Doriv.php?action=ReportPlayer";
constexpr const char* BanCall = "Doriv.php?action=BanPlayer";

struct GuardedRoom : FakeNetwork {
    std::string banned;
    void RequestBanKick(const std::string& id) override { banned = id; }
};

}  // namespace

struct Reporting : BackendFixture {
    Interface screen;
    BackendAccount ben = server.AddAccount({.handle = "Ben"}), eve = server.AddAccount({.handle = "Eve"});
    Reporting() { ShowTextsIn("en"); }

    static Node* Part(const char* name) { return PlayerReportPanel::Instance()->node->FindNode(name); }
    static std::string Status() { return Part("Status")->Find<Label>()->Text(); }
    static bool IsUsable(const char* name) { return Part(name)->rect->IsInteractable(); }
    static InputField* Message() { return Part("Message")->Find<InputField>(); }
    void Press(const char* name) {
        Frame();
        screen.Click(Part(name)->rect);
    }
    void Confirm() {
        Frame();
        screen.Click(ConfirmDialog::Instance()->node->FindNode("Confirm")->rect);
    }
};

TEST_F(Reporting, OnlyAccountsCanBeReportedAndOnlyFromOne) {
    EXPECT_FALSE(PlayerReportPanel::CanReport(ben.id)) << "nobody is signed in";
    SignIn("Anna");
    const std::pair<const char*, bool> ids[] = {
        {"", false},
        {"dev-1", false},
        {"76561190123456789", true},
        {"12345678901234567", false},
        {"7656119012345678", false},
        {"m0123456789ab", true},
        {"m0123456789AB", false},
        {"0123456789ab", false},
    };
    for (const auto& [id, can] : ids) EXPECT_EQ(PlayerReportPanel::CanReport(id), can) << id;
}

TEST_F(Reporting, SendsAReasonWithThePlayersWords) {
    SignIn("Anna");
    PlayerReportPanel::Open(ben.id, "<b>Ben\nthe Loud");
    EXPECT_EQ(Part("Title")->FindNode("Text")->Find<Label>()->Text(),
              Localized::Format("report.title", NameWithoutMarks("<b>Ben the Loud")));
    EXPECT_FALSE(Part("Admin")->IsActive());
    Press("Send");
    Press("MicSpam");
    Press("MicSpam");
    EXPECT_FALSE(IsUsable("Send")) << "the second press takes the choice back";
    Press("MicSpam");
    Message()->SetText(std::string(400, 'x'));
    EXPECT_EQ(Message()->Text().size(), PlayerReportPanel::MostUnits);
    Message()->SetText("Too loud,\nall the time");

    server.Inject({.operation = Report, .times = 1, .status = 500, .body = ""});
    Press("Send");
    Press("Send");
    EXPECT_EQ(Status(), Localized::Get("report.sending"));
    Settle();
    EXPECT_EQ(server.Requests(Report), 1);
    EXPECT_EQ(Status(), Localized::Get("report.failed"));
    EXPECT_EQ(Message()->Text(), "Too loud,\nall the time");

    Press("Send");
    Settle();
    EXPECT_EQ(Status(), Localized::Get("report.sent"));
    EXPECT_EQ(Sent(Report, "targetSteamId"), ben.id);
    EXPECT_EQ(Sent(Report, "category"), "mic_spam");
    EXPECT_EQ(Sent(Report, "message"), "Too loud,\nall the time");
    EXPECT_EQ(Message()->Text(), "");
    EXPECT_FALSE(IsUsable("Send"));
}

TEST_F(Reporting, AnAnswerAboutOnePlayerLeavesTheFormOfAnotherAlone) {
    SignIn("Anna", {.adminLevel = 1});
    GuardedRoom room;
    NetworkServices::Set(&room);
    PlayerReportPanel::Open(ben.id, "Ben");
    AdminAccess::Settle(AdminAccess::Moderator, "");
    EXPECT_TRUE(Part("Admin")->IsActive()) << "it follows the right";
    Press("VoiceAbuse");
    server.Inject({.operation = Report, .times = 1, .stallSeconds = 0.3});  // no answer comes between the presses
    Press("Send");
    Press("BanDay");
    Confirm();
    Press("BanWeek");
    EXPECT_FALSE(IsShown<ConfirmDialog>()) << "one ban at a time";

    PlayerReportPanel::Open(eve.id, " ");
    EXPECT_EQ(Part("Title")->FindNode("Text")->Find<Label>()->Text(),
              Localized::Format("report.title", Localized::Get("report.unknownPlayer")));
    Press("Offensive");
    Message()->SetText("About Eve");
    Settle();
    EXPECT_EQ(Message()->Text(), "About Eve");
    EXPECT_EQ(Status(), Localized::Get("report.readyToSend"));
    EXPECT_EQ(Sent(BanCall, "minutes"), "1440");
    EXPECT_EQ(Sent(BanCall, "reason"), "voice_abuse");
    EXPECT_EQ(room.banned, ben.id) << "whoever is banned leaves, whatever is shown by then";
}

TEST_F(Reporting, ARefusedBanRemovesNobody) {
    SignIn("Carl");  // the backend knows of no right
    GuardedRoom room;
    NetworkServices::Set(&room);
    AdminAccess::Settle(AdminAccess::Moderator, "");
    PlayerReportPanel::Open(ben.id, "Ben");
    Press("BanHour");
    Confirm();
    Settle();
    EXPECT_EQ(Status(), Localized::Get("report.banFailed"));
    EXPECT_EQ(room.banned, "");
    EXPECT_TRUE(IsUsable("BanHour"));
}

}  // namespace tovrik
