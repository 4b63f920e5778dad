#include "core/switches/AuthTicketPolicy.h"
#include "core/switches/BrowserTabs.h"
#include "core/switches/Crossplay.h"
#include "core/switches/Maintenance.h"
#include "core/switches/ModeChoice.h"
#include "core/switches/RequiredVersion.h"
#include "engine/device/AppPlatform.h"
#include "tests/backend/BackendFixture.h"
#include "themes/VoicyFeature.h"

namespace tovrik {
namespace {

constexpr const char* GetGeneral = "Doriv.php?action=GetGeneral";

struct GeneralSettingsTest : BackendFixture {
    TovrikBackend& backend = *TovrikBackend::Instance();
    std::optional<std::string> popup;

    void Fetch() {
        popup.reset();
        backend.FetchGeneralSettings([this](const std::string& kind) { popup = kind; });
    }
    void Read(const std::string& body) {
        server.Inject({.operation = GetGeneral, .times = 1, .body = body});
        Fetch();
        Settle();
    }
};

TEST_F(GeneralSettingsTest, AreReadOnceAMinute) {
    const auto requestsAfter = [&](double seconds) {
        Frame(seconds);
        backend.RefreshGeneralSettings();
        Settle();
        return server.Requests(GetGeneral);
    };
    EXPECT_EQ(requestsAfter(0), 1) << "the first always reads";
    EXPECT_EQ(requestsAfter(59), 1);
    EXPECT_EQ(requestsAfter(1), 2);
    Frame(5);
    Fetch();  // whatever the time, and the minute begins anew
    EXPECT_EQ(requestsAfter(30), 3);
}

TEST_F(GeneralSettingsTest, TurnEverySwitch) {
    Read(R"({"can_select_mode":1,"activeVoicy":"1","voicy_first_tab":"ON","crossplay_enabled":true,"steam_auth":"no",
             "maintenance_pc":"1","maintenance_mobile":"TRUE","browser_tab_mobile":"voicy","version_number":"9.9",
             "popupTypeMobile":" ","popup_type_mobile":"news","popup_type":"pc"})");
    EXPECT_EQ(popup, "news");
    EXPECT_TRUE(ModeChoice::Available());
    EXPECT_TRUE(VoicyFeature::Enabled());
    EXPECT_TRUE(VoicyFeature::FirstTab());
    EXPECT_TRUE(Crossplay::Enabled());
    EXPECT_FALSE(AuthTicketPolicy::Enabled());
    EXPECT_TRUE(Maintenance::Pc());
    EXPECT_TRUE(Maintenance::Mobile());
    EXPECT_EQ(BrowserTabs::Mobile(), "voicy");
    EXPECT_EQ(RequiredVersion::Required(), "") << "the desktop's version is none of a phone's business";

    AppPlatform::IsMobile = false;
    Read(R"({"popupType":"","popup_type":"pc","version_number":"9.9"})");
    EXPECT_EQ(popup, "pc");
    EXPECT_EQ(RequiredVersion::Required(), "9.9");

    // An answer that names no switch closes them; so does one that is no JSON.
    EXPECT_FALSE(ModeChoice::Available());
    EXPECT_FALSE(Maintenance::Mobile());
    EXPECT_TRUE(AuthTicketPolicy::Enabled());
    Read(R"({"can_select_mode":1})");
    EXPECT_TRUE(ModeChoice::Available());
    Read("<b>Fatal error</b>");
    EXPECT_EQ(popup, "");
    EXPECT_FALSE(ModeChoice::Available());
    EXPECT_TRUE(log.Has("[Backend] Reglages illisibles : "));
}

TEST_F(GeneralSettingsTest, StayAsTheyAreWhenTheServerCannotBeReached) {
    Read(R"({"can_select_mode":1})");
    for (const Trouble trouble : {Trouble::TimeOut, Trouble::Refused, Trouble::HttpError}) {
        SCOPED_TRACE(trouble);
        TovrikBackend::ResetConnectionState();
        AskThrough(trouble, GetGeneral, [&] { Fetch(); });
        EXPECT_EQ(popup, "");
        EXPECT_TRUE(ModeChoice::Available());
        EXPECT_TRUE(TovrikBackend::GeneralAnswered()) << "the loading screen waits for it";
    }
}

}  // namespace
}  // namespace tovrik
