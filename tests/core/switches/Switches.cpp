#include <gtest/gtest.h>

#include "core/switches/AuthTicketPolicy.h"
#include "core/switches/BrowserTabs.h"
#include "core/switches/HalloweenEvent.h"
#include "core/switches/Maintenance.h"
#include "core/switches/MetaFeatures.h"
#include "core/switches/ModeChoice.h"
#include "core/switches/SeasonalSkinChoice.h"
#include "engine/base/Log.h"
#include "engine/device/Application.h"
#include "engine/scene/World.h"
#include "tests/Fixtures.h"
#include "themes/VoicyFeature.h"

namespace tovrik {
namespace {

struct Switches : CleanProcess {
    LogCapture log;
    World world;
};

TEST_F(Switches, AreReadLeniently) {
    struct Case {
        const char* raw;
        bool isOn, isTicketOn;  // the ticket's switch is off only when told so
    };
    for (const Case& one : {Case{"1", true, true},
                            {" \"TRUE\" ", true, true},
                            {"On", true, true},
                            {"\"yes \"", false, true},
                            {"", false, true},
                            {"null", false, true},
                            {"\"No\"", false, false},
                            {"0", false, false},
                            {" OFF", false, false},
                            {"false", false, false}}) {
        EXPECT_EQ(ModeChoice::Parse(one.raw), one.isOn) << one.raw;
        EXPECT_EQ(AuthTicketPolicy::Parse(one.raw), one.isTicketOn) << one.raw;
    }
}

TEST_F(Switches, TellOnlyOfChanges) {
    int changes = 0;
    const auto mode = ModeChoice::Changed.On([&] { ++changes; });
    ModeChoice::Apply(true);
    ModeChoice::Apply(true);
    EXPECT_EQ(changes, 1);

    const auto meta = MetaFeatures::Changed.On([&] { ++changes; });
    MetaFeatures::Apply(false);
    EXPECT_TRUE(MetaFeatures::Resolved());
    EXPECT_EQ(changes, 1);

    const auto maintenance = Maintenance::Changed.On([&] { ++changes; });
    Maintenance::Apply(false, true);  // the desktop's only
    EXPECT_FALSE(Maintenance::ActiveHere());
    EXPECT_EQ(changes, 2);
    Maintenance::ForceHereForTesting(true);
    EXPECT_TRUE(Maintenance::Mobile() && Maintenance::Pc());
}

TEST_F(Switches, TheCommandLineDecidesOnTheTicket) {
    Application::SetCommandLine({"game", "-TOVRIK-noauth", "-tovrik-auth"});
    AuthTicketPolicy::Apply(false);
    AuthTicketPolicy::Apply(true);
    EXPECT_FALSE(AuthTicketPolicy::Enabled());
    EXPECT_EQ(log.Count("[Auth] Ticket Steam force en local : COUPE. Le serveur est ignore."), 1);
    EXPECT_TRUE(log.Has("[Auth] Ticket Steam cote serveur : actif. En vigueur ici : coupe (force en local)."));
}

TEST_F(Switches, NameTheFirstTab) {
    EXPECT_EQ(BrowserTabs::Opening(), "popular");
    VoicyFeature::ApplyFirstTab(true);
    BrowserTabs::Apply("recent", "\"NULL\"");
    EXPECT_EQ(BrowserTabs::Opening(), "voicy");
    BrowserTabs::Apply("", "\" Cat:Spooky \"");
    EXPECT_EQ(BrowserTabs::Opening(), "cat:spooky");
    EXPECT_EQ(BrowserTabs::CategorySlug("cat:spooky"), "spooky");
    EXPECT_EQ(BrowserTabs::CategorySlug("cat: ") + BrowserTabs::CategorySlug("daily"), "");
}

TEST_F(Switches, TheSkinFollowsTheServerAndHalloween) {
    std::vector<std::string> worn;
    SeasonalSkinChoice::Install();
    const auto heard = SeasonalSkinChoice::Changed.On([&] { worn.push_back(SeasonalSkinChoice::Active()); });

    SeasonalSkinChoice::Apply("\"\"");
    HalloweenEvent::Apply("60", "33");
    SeasonalSkinChoice::Apply("\"None\"");
    SeasonalSkinChoice::Apply("winter");
    SeasonalSkinChoice::Apply("null");
    world.Update(61);  // the window has closed by itself: the next answer tells
    EXPECT_EQ(SeasonalSkinChoice::Active(), "halloween");
    SeasonalSkinChoice::Apply("");
    EXPECT_EQ(worn, (std::vector<std::string>{"halloween", "", "winter", "halloween", ""}));
    EXPECT_TRUE(log.Has("[Skin] Habillage de l'interface : 'winter'."));
    EXPECT_TRUE(log.Has("[Skin] Habillage de l'interface : baseline."));

    SeasonalSkinChoice::ForceForTesting(" Winter ");
    SeasonalSkinChoice::Apply("none");
    EXPECT_EQ(SeasonalSkinChoice::Active(), "winter");
}

}  // namespace
}  // namespace tovrik
