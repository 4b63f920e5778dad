#include "engine/device/Keys.h"

#include <gtest/gtest.h>
#include <set>
#include <string>

namespace tovrik {

TEST(Keys, EveryNumberHasItsOwnName) {
    std::set<std::string_view> names;
    for (int number = 0; number < int(Key::Count); ++number) {
        EXPECT_FALSE(NameOf(Key(number)).empty()) << number;
        EXPECT_TRUE(names.insert(NameOf(Key(number))).second) << number;
    }
    EXPECT_EQ(NameOf(Key(36)), "V");
    EXPECT_EQ(NameOf(Key(15)), "A");
    EXPECT_EQ(NameOf(Key::KeypadPeriod), "Keypad .");
    for (int unknown : {-1, int(Key::Count), 100'000}) EXPECT_EQ(NameOf(Key(unknown)), "None");
}

TEST(Keys, PressedLastsOneFrameAndHeldUntilRelease) {
    Keyboard::BeginFrame();
    Keyboard::Press(Key::V);
    Keyboard::Press(Key::V);  // the system repeats held keys
    Keyboard::Press(Key(100'000));
    EXPECT_EQ(Keyboard::Pressed(), std::vector{Key::V});
    Keyboard::BeginFrame();
    EXPECT_FALSE(Keyboard::WasPressed(Key::V));
    EXPECT_TRUE(Keyboard::IsHeld(Key::V));
    Keyboard::ReleaseAll();
    EXPECT_FALSE(Keyboard::IsHeld(Key::V));
}

}  // namespace tovrik
