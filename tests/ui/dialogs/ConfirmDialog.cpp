#include "ui/dialogs/ConfirmDialog.h"

#include "engine/Frame.h"
#include "engine/device/Keys.h"
#include "engine/interface/Widgets.h"
#include "engine/scene/Scenes.h"
#include "localization/Locales.h"
#include "localization/Localized.h"
#include "tests/Fixtures.h"

namespace tovrik {

struct Dialog : CleanProcess {
    World world;
    Interface screen;
    std::string heard;

    Dialog() {
        Localized::ResetState();
        Locales::Initialise();
        Keyboard::SetPresent(true);
        RunFrame(0.01);
    }
    ~Dialog() override { Localized::ResetState(); }

    ConfirmDialog::Action Hear(const std::string& what) {
        return [this, what] { heard += (IsShown<ConfirmDialog>() ? what : what + "!") + " "; };  // "!": it was closed
    }
    static Node* Panel() { return ConfirmDialog::Instance()->node->Child("Canvas/Panel"); }
    static std::string Text(const std::string& path) { return Panel()->Child<Label>(path)->Text(); }
    void Press(const std::string& button) {
        RunFrame(0.01);
        screen.Click(Panel()->Child("Buttons/" + button)->rect);
    }
    static void PressEscape() {
        Keyboard::Press(Key::Escape);
        RunFrame(0.01);
        Keyboard::BeginFrame();
        Keyboard::Release(Key::Escape);
    }
};

TEST_F(Dialog, IsNotMadeByQuestionsAboutIt) {
    Rect *root = nullptr, *message = nullptr;
    EXPECT_FALSE(ConfirmDialog::IsWallUp());
    EXPECT_FALSE(ConfirmDialog::TryGetMessageAnchor(root, message));
    EXPECT_FALSE(ConfirmDialog::Exists());
    ConfirmDialog::Tell("Title", "Message", "OK");
    EXPECT_TRUE(ConfirmDialog::TryGetMessageAnchor(root, message));
    EXPECT_EQ(message->node->name, "Message");
}

TEST_F(Dialog, RunsEachActionOnceAndInOrder) {
    const auto ask = [this] { ConfirmDialog::Ask("Leave?", "", "", "", Hear("confirmed")); };
    const auto invite = [this] { ConfirmDialog::Invite("Rate us", "", "", "", Hear("accepted"), Hear("closed")); };
    const struct {
        std::function<void()> open, act;
        const char* expected;
    } cases[] = {
        {ask, [this] { Press("Confirm"); }, "confirmed! "},
        {ask, [this] { Press("Cancel"); }, ""},
        {ask, [] { PressEscape(); }, ""},
        {invite, [this] { Press("Confirm"); }, "accepted! closed! "},
        {invite, [this] { Press("Cancel"); }, "closed! "},
        {invite, [] { PressEscape(); }, "closed! "},
        {[] { ConfirmDialog::Tell("Paid", "", ""); }, [] { PressEscape(); }, ""},
    };
    for (int i = 0; const auto& [open, act, expected] : cases) {
        SCOPED_TRACE(i++);
        heard.clear();
        open();
        EXPECT_TRUE(IsShown<ConfirmDialog>());
        act();
        EXPECT_EQ(heard, expected);
        EXPECT_FALSE(IsShown<ConfirmDialog>());
    }
}

TEST_F(Dialog, WhatIsReplacedIsDismissedFirst) {
    ConfirmDialog::Invite("Old", "", "", "", Hear("accepted"), [this] { heard += Text("Title") + " closed "; });
    ConfirmDialog::Tell("New", "", "");
    EXPECT_EQ(heard, "Old closed ");
    EXPECT_EQ(Text("Title"), "New");
}

TEST_F(Dialog, AnActionMayOpenTheNextDialog) {
    ConfirmDialog::Invite(
        "First", "", "", "", [this] { ConfirmDialog::Invite("Second", "", "", "", {}, Hear("second")); },
        Hear("first"));
    Press("Confirm");
    EXPECT_EQ(heard, "first! ");
    EXPECT_TRUE(IsShown<ConfirmDialog>());
    Press("Cancel");
    EXPECT_EQ(heard, "first! second! ");
}

// The host starts the game while a guest is still asked about the lobby's packs, or it ends under a question.
TEST_F(Dialog, AQuestionGoesWithItsSceneAndANoticeStays) {
    Scenes::Register("Game", [](Node*) {});
    ConfirmDialog::Ask("Remove the pack?", "", "", "", Hear("confirmed"));
    Scenes::LoadNow("Game");
    EXPECT_FALSE(IsShown<ConfirmDialog>());
    EXPECT_EQ(heard, "");
    const auto stays = [this] {
        Scenes::LoadNow("Game");
        return IsShown<ConfirmDialog>() && heard.empty();
    };
    ConfirmDialog::Tell("Paid", "", "");
    EXPECT_TRUE(stays());
    ConfirmDialog::BlockOne("Banned", "", "", {});
    EXPECT_TRUE(stays());
}

TEST_F(Dialog, NothingLowersAWall) {
    ConfirmDialog::Block("Banned", "", "Discord", Hear("left"), "Quit", Hear("right"));
    Press("Confirm");
    Press("Confirm");
    Press("Cancel");
    PressEscape();
    EXPECT_EQ(heard, "right right left ");
    EXPECT_TRUE(ConfirmDialog::IsWallUp());

    ConfirmDialog::BlockOne("Maintenance", "", "Discord", Hear("only"));
    Press("Confirm");
    PressEscape();
    EXPECT_EQ(heard, "right right left only ");
    EXPECT_FALSE(Panel()->Child("Buttons/Cancel")->IsActive());

    ConfirmDialog::Ask("Leave?", "", "", "", {});
    EXPECT_FALSE(ConfirmDialog::IsWallUp());
    PressEscape();
    EXPECT_FALSE(IsShown<ConfirmDialog>());
}

TEST_F(Dialog, EmptyCaptionsReadYesAndCancel) {
    ConfirmDialog::Ask("Leave?", "", "", "", {});
    EXPECT_EQ(Text("Buttons/Confirm/Content/Label"), Localized::Get("common.yes"));
    EXPECT_EQ(Text("Buttons/Cancel/Content/Label"), Localized::Get("common.cancel"));
}

// Whatever is written on it, its buttons can be pressed.
TEST_F(Dialog, GrowsWithItsMessageAsFarAsTheScreenHasRoom) {
    const auto heightOf = [](int letters) {
        std::string message;
        while (int(message.size()) < letters) message += "Quak ";
        ConfirmDialog::Tell("Title", message, "OK");
        RunFrame(0.01);
        RunFrame(0.01);
        const Rect* panel = Panel()->rect;
        EXPECT_EQ(panel->Size().x, 760);
        const Box all{{0, 0}, interface->Screen()};
        EXPECT_TRUE(all.Contains(panel->OnScreen().Around(panel->Bounds()))) << letters;
        return panel->Size().y;
    };
    EXPECT_EQ(heightOf(20), 40 + 56 + 20 + 100 + 20 + 64 + 40);
    EXPECT_GT(heightOf(800), heightOf(20));
    heightOf(5000);
    auto* area = Panel()->Child<ScrollView>("MessageArea");
    EXPECT_GT(area->End().y, 100);
    area->SetPosition(area->End());
    heightOf(5001);
    EXPECT_EQ(area->Position(), Vec2{});
}

}  // namespace tovrik
