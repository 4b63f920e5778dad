#include "core/switches/HalloweenEvent.h"

#include "core/session/GameSession.h"
#include "engine/base/Log.h"
#include "gameplay/TableSettings.h"
#include "tests/Fixtures.h"
#include "themes/ThemeCatalog.h"
#include "themes/ThemeCategories.h"

namespace tovrik {

struct HalloweenTest : CleanProcess {
    HalloweenTest() {
        heard = HalloweenEvent::Changed.On([this] { ++changes; });
    }
    int Nights(int games) {
        int nights = 0;
        for (int i = 0; i < games; ++i) nights += HalloweenEvent::Roll();
        return nights;
    }
    LogCapture log;
    World w;
    int changes = 0;
    Subscription heard;
};

TEST_F(HalloweenTest, TheServerOpensAndClosesTheWindow) {
    HalloweenEvent::Apply("\"5400\"", "");
    EXPECT_TRUE(log.Has("[Halloween] Evenement ouvert : 1.5 h restantes, 33 % des parties."));
    HalloweenEvent::Apply("3600", "50");
    EXPECT_EQ(changes, 1);
    w.Update(3599);
    EXPECT_TRUE(HalloweenEvent::Active());
    EXPECT_NEAR(HalloweenEvent::SecondsLeft(), 1, 0.01);
    w.Update(1);
    EXPECT_FALSE(HalloweenEvent::Active());
    HalloweenEvent::Apply("", "");
    EXPECT_EQ(changes, 1);

    HalloweenEvent::Apply("10", "");
    HalloweenEvent::Apply("0", "");
    EXPECT_EQ(changes, 3);
    EXPECT_TRUE(log.Has("[Halloween] Evenement ferme."));
}

TEST_F(HalloweenTest, NumbersFromTheServerAreHeldInRange) {
    for (auto [raw, rate] : {std::pair{"50.5", 50},
                             {"51.5", 52},
                             {"-3", 0},
                             {"250", 100},
                             {"abc", 33},
                             {"NaN", 33},
                             {"1e30", 100},
                             {"1e99", 33},
                             {" \"12\" ", 12}}) {
        HalloweenEvent::Apply("", raw);
        EXPECT_EQ(HalloweenEvent::Rate(), rate) << raw;
    }
    for (const char* raw : {"NaN", "Infinity", "-5", "1,5"}) {
        HalloweenEvent::Apply(raw, "");
        EXPECT_FALSE(HalloweenEvent::Active()) << raw;
    }
    HalloweenEvent::Apply("1e30", "");
    EXPECT_TRUE(HalloweenEvent::Active());
}

TEST_F(HalloweenTest, AGameIsDrawnInsideTheWindowOnly) {
    EXPECT_EQ(Nights(50), 0);
    EXPECT_TRUE(log.Has("partie normale (hors evenement)."));
    HalloweenEvent::Apply("3600", "0");
    EXPECT_EQ(Nights(50), 0);
    HalloweenEvent::Apply("3600", "33");
    EXPECT_NEAR(Nights(3000), 1000, 150);
    HalloweenEvent::Apply("3600", "100");
    EXPECT_EQ(Nights(50), 50);
    EXPECT_TRUE(log.Has("[Halloween] Tirage de la partie : NUIT D'HALLOWEEN (100 %)."));
    EXPECT_TRUE(HalloweenEvent::IsNight());
    TableSettings::SetHalloweenEnabled(false);
    EXPECT_FALSE(HalloweenEvent::Roll());
    EXPECT_TRUE(log.Has("partie normale (coupe par la regle de table)."));
    HalloweenEvent::ForceForTesting(true);
    EXPECT_TRUE(HalloweenEvent::Roll());
    EXPECT_TRUE(log.Has("NUIT D'HALLOWEEN (force par l'editeur)."));
}

TEST_F(HalloweenTest, ASelectedHalloweenPackAlwaysMakesANight) {
    HalloweenEvent::Apply("3600", "0");
    GameSession::Instance()->SelectThemes({"plain", "voicy-770000000001"});
    ThemeCategories::Simulate({{.id = 1, .slug = "Halloween", .ids = {"770000000001"}}});
    EXPECT_EQ(Nights(20), 20);
    EXPECT_TRUE(log.Has("NUIT D'HALLOWEEN (pack Halloween selectionne : voicy-770000000001)."));
    ThemeCategories::Simulate({{.id = 1, .slug = "halloween", .ids = {"9"}}});
    EXPECT_EQ(Nights(20), 0);
}

}  // namespace tovrik
