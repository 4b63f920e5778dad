#include "backend/RecentPlayers.h"

#include <gtest/gtest.h>

#include "core/session/SaveReset.h"
#include "engine/base/Format.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

struct Met : CleanProcess {
    int changes = 0;
    Subscription heard;
    Met() {
        heard = RecentPlayers::Changed.On([this] { ++changes; });
    }

    static std::string Names() {
        std::string names;
        for (const auto& entry : RecentPlayers::All()) names += entry.id + "=" + entry.name + " ";
        return names;
    }
    static void StartAgain() {
        Restart();
        RecentPlayers::ResetState();
    }
};

TEST_F(Met, TheLastOneComesFirstAndOnce) {
    RecentPlayers::NoteAll({{"a", "Ann"}, {"b", "Ben|Bo\n"}, {"a", " Anna "}});
    EXPECT_EQ(Names(), "a=Anna b=Ben Bo ");
    RecentPlayers::Note("a", "Anna");
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(RecentPlayers::NameOf("b") + RecentPlayers::NameOf("c") + RecentPlayers::NameOf(""), "Ben Bo");

    StartAgain();
    EXPECT_EQ(Names(), "a=Anna b=Ben Bo ");
    for (int i = 0; i < 59; ++i) RecentPlayers::Note("new" + ToText(i), "New");
    EXPECT_EQ(RecentPlayers::All().size(), 60u);
    EXPECT_EQ(RecentPlayers::All().back().id, "a");
}

TEST_F(Met, WhatWouldBreakTheListIsRefused) {
    RecentPlayers::NoteAll({{"", "Nobody"}, {"x", ""}, {"x", "||"}, {"x|y", "Eve"}, {"x\n1|y", "Eve"}});
    EXPECT_EQ(changes, 0);
    Settings::SetText(RecentPlayers::Key, "5|a|Ann\n\n6|b\nsoon|c|Cy\n-1|f|Flo\n7|d|D|e");
    EXPECT_EQ(Names(), "a=Ann d=D|e ");
    EXPECT_EQ(RecentPlayers::All().front().playedAt.ticks, 5);
}

TEST_F(Met, TheyAreForgottenWithTheSave) {
    RecentPlayers::Install();
    RecentPlayers::Note("a", "Ann");
    SaveReset::Wipe("test");
    RecentPlayers::Note("b", "Ben");
    StartAgain();
    EXPECT_EQ(Names(), "b=Ben ");
}

}  // namespace
}  // namespace tovrik
