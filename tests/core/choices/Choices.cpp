#include <gtest/gtest.h>

#include "backend/PlayerProgress.h"
#include "core/choices/AuraPreference.h"
#include "core/choices/AurasSeen.h"
#include "core/choices/CharacterPreference.h"
#include "core/choices/RevealAnimationPreference.h"
#include "core/choices/SkinsSeen.h"
#include "core/session/SaveReset.h"
#include "tests/core/choices/CatalogFixture.h"

namespace tovrik {
namespace {

struct Choices : CatalogFixture {
    int changes = 0;
    Subscription aura = AuraPreference::Changed.On([this] { ++changes; }),
                 skin = CharacterPreference::Changed.On([this] { ++changes; }),
                 seen = AurasSeen::Changed.On([this] { ++changes; });

    void ShipAuras() {
        Ship("Auras", R"({"auras": [{"rewardId": "none"}, {"rewardId": "a"}, {"rewardId": "a"}, {"rewardId": "b"}]})");
    }
};

TEST_F(Choices, OnlyWhatIsUnlockedCanBeWorn) {
    EXPECT_EQ(AuraPreference::Chosen(), -1);
    EXPECT_FALSE(AuraPreference::ChosenEntry());
    ShipAuras();
    EXPECT_EQ(AuraPreference::Chosen(), 0);
    AuraPreference::Choose(-1);
    EXPECT_TRUE(log.Has(LogLevel::Warning, "[Aura] Choix refuse : 'b' n'est pas dans l'inventaire de ce compte."));
    EXPECT_EQ(AuraPreference::ChosenId(), "");

    Own({{"Aura", "b"}, {"Aura", "a"}});
    AuraPreference::Choose(-1);
    AuraPreference::Choose(3);
    EXPECT_EQ(AuraPreference::Chosen(), 3);
    EXPECT_EQ(changes, 1);
    AuraPreference::Choose(2);
    EXPECT_TRUE(log.Has(LogLevel::Error,
                        "[Aura] La case 2 porte l'identifiant 'a', deja pris par la case 1 : le choix ne peut pas etre "
                        "enregistre. Donner a chaque aura un RewardId qui lui est propre dans Resources/Auras."));

    Own({});  // taken back: it is kept in mind, but not worn
    EXPECT_EQ(AuraPreference::Chosen(), 0);
    EXPECT_EQ(AuraPreference::ChosenId(), "b");
}

TEST_F(Choices, TheAccountsChoiceIsTakenOver) {
    ShipAuras();
    AuraPreference::AdoptId("");
    AuraPreference::AdoptId("b");
    AuraPreference::AdoptId("b");
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(AuraPreference::ChosenId(), "b");
    AuraPreference::Forget();
    AuraPreference::Forget();
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(AuraPreference::ChosenId(), "");

    AuraPreference::AdoptId("b");
    CharacterPreference::AdoptId("x");
    SaveReset::Wipe("essai");  // whoever shows them hears of it
    EXPECT_EQ(changes, 6);
}

TEST_F(Choices, ASkinTellsItsLevel) {
    EXPECT_EQ(CharacterPreference::Chosen(), 0);
    Ship("SkinCatalog", R"({"skins": [{"model": "a"}, {"model": "b", "unlockLevel": 10}],
                            "exclusives": [{"model": "x"}]})");
    PlayerProgress::AdoptXp(6 * 400);
    CharacterPreference::Choose(1);
    EXPECT_TRUE(log.Has("[Skins] Choix refuse : 'b' demande le niveau 10, le joueur est niveau 7."));
    Own({{"ExclusiveSkin", "x"}});
    CharacterPreference::Choose(1005);
    EXPECT_EQ(CharacterPreference::Chosen(), 1000);
    EXPECT_EQ(CharacterPreference::ChosenEntry()->Id(), "x");
    EXPECT_EQ(changes, 1);
}

TEST_F(Choices, NewAurasWearABadgeUntilTheyAreSeen) {
    EXPECT_EQ(AurasSeen::UnseenCount(), 0);
    ShipAuras();
    Settings::SetText(AurasSeen::Key, " old ||b");
    Own({{"Aura", "a"}, {"Aura", "b"}});
    EXPECT_EQ(AurasSeen::UnseenCount(), 2);  // both that are called "a"; the default one never counts
    AurasSeen::MarkAllSeen();
    AurasSeen::MarkAllSeen();
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(AurasSeen::UnseenCount(), 0);
    EXPECT_EQ(Settings::GetText(AurasSeen::Key), "old|b|none|a");
}

TEST_F(Choices, TheFirstSkinsCountAsSeen) {
    Ship("SkinCatalog", R"({"skins": [{"model": "a"}, {"model": "b", "unlockLevel": 2}]})");
    EXPECT_EQ(SkinsSeen::UnseenCount(), 0);
    EXPECT_EQ(Settings::GetText(SkinsSeen::Key), "a");
    PlayerProgress::AdoptXp(400);
    EXPECT_EQ(SkinsSeen::UnseenCount(), 1);
    SkinsSeen::MarkAllSeen();
    EXPECT_EQ(SkinsSeen::UnseenCount(), 0);
}

}  // namespace
}  // namespace tovrik
