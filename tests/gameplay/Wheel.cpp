#include <gmock/gmock.h>
#include <set>

#include "engine/base/Log.h"
#include "engine/base/Resources.h"
#include "gameplay/WheelSettings.h"
#include "localization/Locales.h"
#include "tests/Fixtures.h"
#include "tests/Texts.h"

namespace tovrik {
namespace {

using testing::ElementsAre;

WheelSlotRef Slot(const WheelSlot& slot) { return std::make_shared<WheelSlot>(slot); }
WheelSlotRef Sabotage(MalusType malus, MalusTier tier = MalusTier::Classic, bool halloween = false) {
    return Slot({.effect = WheelEffect::Malus, .malus = malus, .tier = tier, .halloween = halloween});
}

std::vector<MalusType> MalusesOf(const WheelRound& round) {
    std::vector<MalusType> maluses;
    for (const auto& slot : round.Slots()) maluses.push_back(slot->malus);
    return maluses;
}

TEST(WheelRound, PicksByWeight) {
    const WheelSlots weighted{Slot({.chance = 1}), Slot({.chance = 1}), Slot({.chance = 2})};
    for (auto [chance, picked] : {std::pair{0.0f, 0}, {0.25f, 1}, {0.5f, 2}, {1.0f, 2}, {-3.0f, 0}})
        EXPECT_EQ(WheelRound::Pick(weighted, chance), picked) << chance;
    const WheelSlots weightless{Slot({.chance = 0}), Slot({.chance = -1})};
    for (auto [chance, picked] : {std::pair{0.0f, 0}, {0.49f, 0}, {0.5f, 1}, {1.0f, 1}})
        EXPECT_EQ(WheelRound::Pick(weightless, chance), picked) << chance;
    EXPECT_EQ(WheelRound::Pick({}, 0.5f), -1);
}

TEST(WheelRound, HoldsEveryBonusAndAFewSabotages) {
    const WheelSlotRef bonus = Slot({}), forSix = Slot({.minPlayers = 6}), treat = Slot({.halloween = true});
    const WheelSlots catalogue{Sabotage(MalusType::Crap, MalusTier::Huge),
                               Sabotage(MalusType::Echo),
                               bonus,
                               Sabotage(MalusType::Tremor),
                               forSix,
                               treat,
                               Sabotage(MalusType::Possessed, MalusTier::Classic, true),
                               Sabotage(MalusType::Reverb)};
    std::set<std::vector<MalusType>> seen;
    for (int seed = 0; seed < 50; ++seed) {
        const WheelRound usual = WheelRound::Build(catalogue, seed, 5, {1, 2}, false);
        EXPECT_EQ(usual.Count(), 4);
        EXPECT_EQ(usual.IndexOf(forSix) + usual.IndexOf(treat), -2);
        EXPECT_TRUE(std::ranges::is_sorted(usual.Slots(), {},
                                           [&](const auto& slot) { return WheelRound::IndexIn(catalogue, slot); }));
        seen.insert(MalusesOf(usual));
        EXPECT_EQ(WheelRound::Build(catalogue, seed, 5, {1, 2}, true).Count(), 4);
    }
    EXPECT_EQ(seen.size(), 3U);  // two of three
    EXPECT_THAT(MalusesOf(WheelRound::Build(catalogue, 1, 5, {1, 0}, true)),
                ElementsAre(MalusType::None, MalusType::Possessed));
    EXPECT_EQ(WheelRound::Build(catalogue, 1, 6, {9, 9}, false).Count(), 6);
}

TEST(WheelSettings, KnowTheHighestTake) {
    WheelSettings settings;
    settings.slots = {Sabotage(MalusType::Echo)};
    EXPECT_EQ(settings.MaxTakeScore(), 100);
    settings.slots.push_back(Slot({.points = 10}));
    settings.slots.push_back(Slot({.effect = WheelEffect::Multiplier, .multiplier = 1.5f}));
    EXPECT_EQ(settings.MaxTakeScore(), 150);
}

TEST(WheelSettings, ChancesCanBeBroughtToOne) {
    WheelSettings settings;
    settings.slots = {Slot({.chance = 3}), Slot({.chance = -2}), Slot({.chance = 1})};
    settings.NormalizeChances();
    EXPECT_FLOAT_EQ(settings.TotalChance(), 1);
    EXPECT_FLOAT_EQ(settings.EffectiveChance(0), 0.75f);
    EXPECT_EQ(settings.SlotAt(1)->chance, 0);
    EXPECT_EQ(settings.EffectiveChance(3), 0);
}

struct WheelTexts : CleanProcess {};

// What ships: each malus once, with a picture and with texts in every language.
TEST_F(WheelTexts, EveryOutcomeIsDrawnAndTold) {
    const WheelSettingsRef shipped = WheelSettings::Load();
    ASSERT_TRUE(shipped);
    std::set<MalusType> maluses;
    Locales::Initialise();
    for (const WheelSlotRef& slot : shipped->slots) {
        if (slot->effect == WheelEffect::Malus) EXPECT_TRUE(maluses.insert(slot->malus).second) << slot->title;
        EXPECT_TRUE(Resources::Find(slot->icon, {".png"})) << slot->title;
        EXPECT_GT(slot->Weight(), 0) << slot->title;
    }
    EXPECT_FALSE(maluses.contains(MalusType::None)) << "a penalty that nobody knows";
    for (int number = 1; MalusTypeNamed(ToString(MalusType(number))); ++number)
        EXPECT_TRUE(maluses.contains(MalusType(number))) << ToString(MalusType(number));
    for (const Locale& locale : Locales::Available()) {
        ShowTextsIn(locale.code);
        for (const WheelSlotRef& slot : shipped->slots) {
            WheelSlot untold = *slot;
            untold.title = untold.label = untold.description = "?";
            for (const std::string& text : {untold.LocalizedTitle(), untold.LocalizedLabel(),
                                            untold.LocalizedDescription(), untold.LocalizedSoloDescription()}) {
                EXPECT_NE(text, "?") << locale.code << " " << slot->title;
                EXPECT_EQ(text.find('{'), std::string::npos) << text;
            }
        }
    }
}

TEST_F(WheelTexts, NameTheirNumber) {
    ShowTextsIn("en");
    const WheelSlot points{.points = 20, .localizationKey = "wheel.points"};
    EXPECT_EQ(points.LocalizedTitle(), "+20 points");
    const WheelSlot factor{
        .effect = WheelEffect::Multiplier, .multiplier = 1.5f, .localizationKey = "wheel.multiplier"};
    EXPECT_EQ(factor.LocalizedTitle(), "Score × 1.5");
    EXPECT_EQ(factor.LocalizedSoloDescription(), factor.LocalizedDescription());
    EXPECT_EQ(WheelSlot{.title = "Own"}.LocalizedTitle(), "Own");
}

}  // namespace
}  // namespace tovrik
