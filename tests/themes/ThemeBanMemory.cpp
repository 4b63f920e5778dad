#include "themes/ThemeBanMemory.h"

#include "tests/Fixtures.h"
#include "themes/SoundReference.h"

namespace tovrik {

struct ThemeBanMemoryTest : CleanProcess {};

TEST_F(ThemeBanMemoryTest, ChangesAreStoredAndAnnouncedOnce) {
    Settings::SetText(ThemeBanMemory::Key, " a \n\nb");
    EXPECT_TRUE(ThemeBanMemory::IsBanned("a"));
    EXPECT_FALSE(ThemeBanMemory::IsBanned(" a "));
    EXPECT_FALSE(ThemeBanMemory::IsBanned(""));

    int changes = 0;
    const Subscription heard = ThemeBanMemory::Changed.On([&] { ++changes; });
    const auto before = ThemeBanMemory::Snapshot();
    for (const char* id : {"a", "", "c"}) ThemeBanMemory::SetBanned(id, true);
    ThemeBanMemory::SetBanned("b", false);
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(before, (std::set<std::string>{"a", "b"}));
    Restart();
    ThemeBanMemory::ResetState();
    EXPECT_EQ(ThemeBanMemory::Snapshot(), (std::set<std::string>{"a", "c"}));
    ThemeBanMemory::Forget();
    EXPECT_TRUE(ThemeBanMemory::Snapshot().empty());
}

TEST_F(ThemeBanMemoryTest, CountsTheSoundsThatCanStillBeDrawn) {
    std::vector<SoundReferenceRef> sounds{nullptr, std::make_shared<SoundReference>("silent")};
    for (const char* id : {"a", "b", "c", "d"}) {
        sounds.push_back(std::make_shared<SoundReference>());
        sounds.back()->BindExternalFile("/nowhere.wav", id, id, 0.5F);
    }
    ThemeBanMemory::SetBanned("b", true);
    EXPECT_EQ(ThemeBanMemory::RemainingIn(sounds), 3);
}

}  // namespace tovrik
