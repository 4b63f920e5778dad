#include <gmock/gmock.h>

#include "core/Deployment.h"
#include "core/session/GameSession.h"
#include "core/session/SaveReset.h"
#include "core/switches/Crossplay.h"
#include "engine/base/Log.h"
#include "engine/device/AppPlatform.h"
#include "localization/Localized.h"
#include "networking/online/CountryPreference.h"
#include "networking/online/RegionPreference.h"
#include "networking/online/RoomCountry.h"
#include "networking/online/RoomModeCode.h"
#include "networking/online/RoomPlatformCode.h"
#include "tests/Fixtures.h"

namespace tovrik {

using testing::ElementsAre;

struct RoomCodes : CleanProcess {
    World theWorld;
    ~RoomCodes() override {
        AppPlatform::Reset();
        Crossplay::ResetState();
        CountryPreference::ResetState();
        SaveReset::ResetState();
    }
    static void LiveIn(const std::string& country) {
        GameSession::Instance()->ApplyPlatformIdentity("account", "Ana", country);
    }
};

TEST_F(RoomCodes, EveryLetterTellsOneModeAndOnePlatform) {
    EXPECT_TRUE(RoomModeCode::Check(CodeLetters::All));
    EXPECT_TRUE(RoomPlatformCode::Check(CodeLetters::All));
    const LogCapture log;
    EXPECT_FALSE(RoomModeCode::Check("ABC"));
    EXPECT_TRUE(log.Has("pas : 16 + 16 pour 3 caracteres."));
    std::string strange(CodeLetters::All);
    strange.front() = 'O';
    EXPECT_FALSE(RoomModeCode::Check(strange));
    EXPECT_FALSE(RoomPlatformCode::Check(strange));
    EXPECT_TRUE(log.Has("'O' de l'alphabet des codes est dans aucune moitie"));
    EXPECT_TRUE(log.Has("'O' est mal reparti"));

    for (int i = 0; i < 200; ++i) {
        for (const RoomMode mode : {RoomMode::Classic, RoomMode::Versus})
            EXPECT_EQ(RoomModeCode::ForLetter(RoomModeCode::RandomLetterFor(mode)), mode);
        for (const bool isMobile : {true, false})
            EXPECT_EQ(RoomPlatformCode::ForLetter(RoomPlatformCode::RandomLetterFor(isMobile)), isMobile);
    }
}

TEST_F(RoomCodes, NamesTellModePlatformAndCountry) {
    EXPECT_EQ(RoomModeCode::ForSessionName("FSAAA"), RoomMode::Versus);
    EXPECT_EQ(RoomModeCode::ForSessionName("fsaaa"), RoomMode::Versus);
    EXPECT_EQ(RoomModeCode::ForSessionName("S"), RoomMode::Classic);
    EXPECT_TRUE(RoomPlatformCode::ForSessionName("abcsd"));
    EXPECT_FALSE(RoomPlatformCode::ForSessionName("ABS"));
    EXPECT_EQ(RoomCountry::IsoForSessionName("fAAAA"), "FR");
    EXPECT_EQ(RoomCountry::IsoForSessionName("9AAAA"), "");
    EXPECT_EQ(RoomCountry::IsoForSessionName(""), "");
    EXPECT_EQ(RoomCountry::LetterFor(" fr "), 'F');
    EXPECT_EQ(RoomCountry::KnownIso().size(), 31U);
    EXPECT_EQ(RoomCountry::KnownIso().front(), "AE");
    for (const std::string& iso : RoomCountry::KnownIso())
        EXPECT_EQ(RoomCountry::IsoForLetter(RoomCountry::LetterFor(iso)), iso);
}

TEST_F(RoomCodes, ACountryWithoutALetterIsUnknown) {
    EXPECT_EQ(RoomCountry::LocalLetter(), '9');
    const LogCapture log;
    LiveIn("FR");
    EXPECT_EQ(RoomCountry::LocalLetter(), 'F');
    EXPECT_FALSE(log.Has("absent de la table"));
    LiveIn("BE");
    EXPECT_EQ(RoomCountry::LocalLetter(), '9');
    EXPECT_TRUE(log.Has("Pays 'BE' absent de la table des codes"));
}

TEST_F(RoomCodes, PhonesSeeDesktopRoomsOnlyWithCrossplay) {
    const char* desktops = "FAAAA";
    const char* phones = "FAASA";
    EXPECT_TRUE(RoomPlatformCode::IsHiddenHere(desktops));
    EXPECT_TRUE(RoomPlatformCode::IsHiddenHere("FA"));
    EXPECT_FALSE(RoomPlatformCode::IsHiddenHere(phones));
    Crossplay::Apply(true);
    EXPECT_FALSE(RoomPlatformCode::IsHiddenHere(desktops));
    Crossplay::Apply(false);
    AppPlatform::IsMobile = false;
    EXPECT_FALSE(RoomPlatformCode::IsHiddenHere(desktops));
}

TEST_F(RoomCodes, RegionsHaveNamesAndLetters) {
    Localized::ResetState();
    EXPECT_EQ(RegionPreference::NameOf(""), "settings.regionAuto");  // no texts are loaded here
    EXPECT_EQ(RegionPreference::NameOf("eu"), "Europe");
    EXPECT_EQ(RegionPreference::NameOf("xx"), "xx");
    EXPECT_EQ(RegionPreference::IndexOf("ussc"), 15);
    EXPECT_EQ(RegionPreference::IndexOf("EU"), 0);
    EXPECT_EQ(RegionPreference::LetterFor(" EU "), 'E');
    EXPECT_EQ(RegionPreference::LetterFor("eu/2"), 'E');
    EXPECT_EQ(RegionPreference::LetterFor(""), '\0');
    EXPECT_EQ(RegionPreference::RegionForLetter('g'), "hk");
    EXPECT_EQ(RegionPreference::RegionForLetter('X'), "");
    for (const auto& region : RegionPreference::Regions)
        if (!region.code.empty())
            EXPECT_EQ(RegionPreference::RegionForLetter(RegionPreference::LetterFor(region.code)), region.code);

    RegionPreference::SetSaved("jp");
    Restart();
    EXPECT_EQ(RegionPreference::Saved(), "jp");

    // Nobody is led to a region without a relay, also when it had one once.
    const auto offered = [] {
        std::vector<std::string_view> codes;
        for (const auto& region : RegionPreference::Offered()) codes.push_back(region.code);
        return codes;
    };
    Deployment::SetForTests({.relays = {{.region = "us"}, {.region = "eu"}, {.region = "us"}}});
    EXPECT_THAT(offered(), ElementsAre("", "eu", "us"));
    EXPECT_EQ(RegionPreference::Saved(), "");
    Deployment::SetForTests({.relays = {{.region = "us"}, {}}});
    EXPECT_EQ(offered().size(), std::size(RegionPreference::Regions));
    EXPECT_EQ(RegionPreference::Saved(), "jp");
}

TEST_F(RoomCodes, ChosenCountriesKeepTheirOrder) {
    Settings::SetText(CountryPreference::Key, " fr |FR|xx||de ");
    EXPECT_THAT(CountryPreference::Ordered(), ElementsAre("FR", "DE"));
    EXPECT_EQ(CountryPreference::RankOf("DE"), 1);
    EXPECT_EQ(CountryPreference::RankOf("US"), 2'147'483'647);
    EXPECT_EQ(CountryPreference::RankOf(""), 2'147'483'647);

    int changes = 0;
    const Subscription heard = CountryPreference::Changed.On([&] { ++changes; });
    EXPECT_TRUE(CountryPreference::Toggle("US"));
    EXPECT_FALSE(CountryPreference::Toggle("FR"));
    EXPECT_FALSE(CountryPreference::Toggle(""));
    EXPECT_EQ(changes, 2);
    Restart();
    EXPECT_EQ(Settings::GetText(CountryPreference::Key), "DE|US");
    CountryPreference::Clear();
    CountryPreference::Clear();
    EXPECT_EQ(changes, 3);
}

TEST_F(RoomCodes, AWipedSaveTakesTheCountriesAlong) {
    CountryPreference::Install();
    CountryPreference::Toggle("FR");
    SaveReset::Wipe("test");
    EXPECT_EQ(CountryPreference::Count(), 0);
    CountryPreference::Toggle("DE");
    EXPECT_EQ(Settings::GetText(CountryPreference::Key), "DE");
}

}  // namespace tovrik
