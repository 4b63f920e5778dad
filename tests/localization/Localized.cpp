/*
 * Exercises the lookup, filling and loading of texts, the labels that follow them, and the choice
 * of the language at the start. The tests write small JSON tables of their own and select a
 * language through the startup selectors, a saved preference or directly. Without a World a table
 * is read within the lookup; with one, a worker reads it and a later update announces it. The
 * tests therefore count the raised changes as well as compare the texts, which shows when a table
 * arrived.
 */
#include "localization/Localized.h"

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/base/Resources.h"
#include "engine/device/Application.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/scene/World.h"
#include "localization/LanguagePreference.h"
#include "localization/LocalizedLabel.h"
#include "tests/FakeDevice.h"
#include "tests/Fixtures.h"
#include "tests/Texts.h"

namespace tovrik {
namespace {

// Points the resources at a folder of the test's own for as long as the fixture lives, so the
// tables below replace the shipped ones. The log is captured from the start, since several tests
// also check that nothing was reported.
struct LocalizedTexts : CleanProcess {
    LogCapture log;
    int changes = 0;

    LocalizedTexts() {
        Resources::SetFolders({folder});
        // Besides usable texts there is an empty one, one with doubled braces and a number where a
        // text belongs. French has a single key.
        WriteTable("en", R"({"go": "Go", "empty": "", "points": "{0} of {1} points", "braces": "{{0}}", "odd": 3})");
        WriteTable("fr", R"({"go": "Partez"})");
    }
    ~LocalizedTexts() override { Resources::SetFolders({}); }

    void WriteTable(const std::string& code, const std::string& json) const {
        Files::Replace(folder / "texts" / (code + ".json"), json);
    }
    // The caller keeps the returned subscription for as long as it counts.
    Subscription CountChanges() {
        return Localized::LocaleChanged.On([this] { ++changes; });
    }
    // Needs a World. Joining ends the reading, but the result is taken over only in the update
    // that follows, so both steps are needed in this order.
    static void FinishLoading() {
        Workers::JoinAll();
        world->Update(0.01);
    }
};

TEST_F(LocalizedTexts, AMissingTextShowsItsKey) {
    ShowTextsIn("en");
    // Starts with "Go" after the first lookup, so the loop shows that a failed TryGet empties its
    // output instead of leaving the old text there.
    std::string text = "old";
    EXPECT_TRUE(Localized::TryGet("go", text));
    EXPECT_EQ(text, "Go");
    // An empty key, an empty text, a value that isn't a text and an unknown key are treated alike:
    // TryGet fails, Get gives the key back, and nothing is logged.
    for (const char* key : {"", "empty", "odd", "unknown"}) {
        EXPECT_FALSE(Localized::TryGet(key, text)) << key;
        EXPECT_EQ(text, "");
        EXPECT_EQ(Localized::Get(key), key);
    }
    EXPECT_TRUE(log.Entries().empty());
}

TEST_F(LocalizedTexts, HolesAreFilledAndAMisfitShowsTheUnfilledText) {
    ShowTextsIn("en");
    EXPECT_EQ(Localized::Format("points", 3, "five"), "3 of five points");
    EXPECT_EQ(Localized::Format("points"), "{0} of {1} points");
    // Without values the text isn't formatted at all, so doubled braces stay double. With a value,
    // even one that no hole uses, they become single: "{{0}}" turns into "{0}".
    EXPECT_EQ(Localized::Format("braces"), "{{0}}");
    EXPECT_EQ(Localized::Format("braces", 1), "{0}");
    EXPECT_EQ(log.Entries().size(), 0);
    // One value for two holes fills neither of them. The reader gets the whole raw text, and the
    // log names the key once.
    EXPECT_EQ(Localized::Format("points", 3), "{0} of {1} points");
    ASSERT_EQ(log.Entries().size(), 1);
    EXPECT_EQ(log.Entries()[0].text, "[Localisation] Trous incompatibles dans 'points' : \"{0} of {1} points\".");
}

// No World exists here, so no later update could deliver a table. The lookup has to read it
// itself, and because its caller gets the text at once, no second change is raised.
TEST_F(LocalizedTexts, ComeWithTheLanguagesAtOnceWhereNoFramesRun) {
    const Subscription counting = CountChanges();
    EXPECT_EQ(Localized::Get("go"), "go");
    Locales::Initialise();
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(Localized::Get("go"), "Go");
    EXPECT_EQ(changes, 1);
}

TEST_F(LocalizedTexts, AreAnnouncedWhenAWorkerHasReadThem) {
    World theWorld;
    const Subscription counting = CountChanges();
    EXPECT_EQ(Localized::Get("go"), "go");
    Locales::Initialise();
    EXPECT_EQ(Localized::Get("go"), "go");
    // The first change is for the language itself, the second for its table once that has been
    // read. In between, a lookup gives the key.
    EXPECT_EQ(changes, 1);
    FinishLoading();
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(Localized::Get("go"), "Go");

    // By then the other languages are here, too, so that a change shows no keys.
    FinishLoading();
    Localized::Select(Locales::Find("fr"));
    // The French table is already loaded, so selecting French raises one change instead of two,
    // and the first lookup has its text.
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(Localized::Get("go"), "Partez");
    FinishLoading();
    EXPECT_EQ(changes, 3);
}

TEST_F(LocalizedTexts, OfALanguageLeftMeanwhileAreDropped) {
    World theWorld;
    Locales::Initialise();
    EXPECT_EQ(Localized::Get("go"), "go");
    const Subscription counting = CountChanges();
    Localized::Select(Locales::Find("fr"));
    // Selecting null leaves French selected and raises nothing, so the count stays at 1.
    Localized::Select(nullptr);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(Localized::Get("go"), "go");
    FinishLoading();
    EXPECT_EQ(changes, 2);  // for the French table only
    EXPECT_EQ(Localized::Get("go"), "Partez");
}

TEST_F(LocalizedTexts, AnUnreadableTableIsReportedOnceAndTriedAgain) {
    WriteTable("en", "{ broken");
    Locales::Initialise();
    EXPECT_EQ(Localized::Get("go"), "go");
    // The second lookup fails as well but adds no entry to the log. The failure isn't final: once
    // the file is mended, the next lookup reads it again.
    EXPECT_EQ(Localized::Get("go"), "go");
    EXPECT_EQ(log.Count("Table TovrikStrings illisible pour 'en'"), 1);
    WriteTable("en", R"({"go": "Go"})");
    EXPECT_EQ(Localized::Get("go"), "Go");
}

TEST_F(LocalizedTexts, OfALabelFollowTheLanguageUntilAScreenTakesTheLabelOver) {
    ShowTextsIn("en");
    World theWorld;
    Interface theInterface({1920, 1080});
    auto* label = Add<Label>(AddCanvas(world->scene, "Canvas"), "Title", {});
    Node* node = label->node;
    auto* localized = node->Add<LocalizedLabel>("go");
    EXPECT_EQ(label->Text(), "Go");
    ShowTextsIn("fr");
    EXPECT_EQ(label->Text(), "Partez");
    // While its node is inactive the label keeps its French text although English is shown.
    // Activating the node brings it up to date.
    node->SetActive(false);
    ShowTextsIn("en");
    EXPECT_EQ(label->Text(), "Partez");
    node->SetActive(true);
    EXPECT_EQ(label->Text(), "Go");

    // Clearing the key ends the following. A screen has to do this before it sets a text of its
    // own, or the next change of language would overwrite that text, here a player's name.
    localized->key.clear();
    label->SetText("Zoé");
    ShowTextsIn("fr");
    EXPECT_EQ(label->Text(), "Zoé");
}

TEST_F(LocalizedTexts, OfSeveralValuesFollowTheLanguageAndTheValues) {
    WriteTable("fr", R"({"points": "{0} points sur {1}"})");
    World theWorld;
    Interface theInterface;
    ShowTextsIn("en");
    int points = 2;
    auto* label = Add<Label>(AddCanvas(world->scene, "Canvas"), "Points");
    // A function takes the place of the key when a text has values. It runs again when the
    // language changes; after a change of the values the owner calls Apply().
    auto* localized = label->node->Add<LocalizedLabel>([&points] { return Localized::Format("points", points, 9); });
    EXPECT_EQ(label->Text(), "2 of 9 points");
    ShowTextsIn("fr");
    EXPECT_EQ(label->Text(), "2 points sur 9");
    points = 3;
    localized->Apply();
    EXPECT_EQ(label->Text(), "3 points sur 9");
}

// Adds a device whose language the tests set, and a list of languages that holds both Chinese
// scripts and a Portuguese without a region.
struct LanguageChoice : LocalizedTexts {
    const std::vector<Locale> offered = {{"en", ""},      {"fr", ""}, {"zh-Hans", ""},
                                         {"zh-Hant", ""}, {"pt", ""}, {"ko", ""}};
    std::shared_ptr<FakeDevice> device = std::make_shared<FakeDevice>();
    LanguageChoice() { SetDevice(device); }

    // Resolves against the offered list without selecting anything, so the cases below don't
    // influence each other beyond the two values set here.
    std::string Chosen(const std::string& saved, const std::string& language) const {
        LanguagePreference::SetSaved(saved);
        device->language = language;
        const Locale* locale = LanguagePreference::Resolve(offered);
        return locale ? locale->code : "none";
    }
};

TEST_F(LanguageChoice, TheSavedOneWinsThenTheDevices) {
    Locales::SetAvailable(offered);
    // A saved "pt-BR" falls back to "pt", and "zh" finds "zh-Hans". A saved code that fits
    // nothing, such as "de" or "-fr", gives way to the device's language, and an unknown device
    // language to English. A saved "zh-Hant" is kept, while the same code from the device gives
    // "zh-Hans".
    const struct {
        const char *saved, *device, *expected;
    } cases[] = {
        {"", "fr", "fr"},
        {"en", "fr", "en"},
        {"pt-BR", "fr", "pt"},
        {"zh", "fr", "zh-Hans"},
        {"zh-Hant", "fr", "zh-Hant"},
        {"de", "fr", "fr"},
        {"-fr", "en", "en"},
        {"", "ko", "ko"},
        {"", "it", "en"},
        {"", "zh-Hant", "zh-Hans"},
        {"", "", "en"},
    };
    for (const auto& c : cases) EXPECT_EQ(Chosen(c.saved, c.device), c.expected) << c.saved << " on " << c.device;
    EXPECT_EQ(LanguagePreference::Resolve({}), nullptr);
}

TEST_F(LanguageChoice, IsMadeWhileTheLanguagesAreInitialised) {
    LanguagePreference::SetSaved("fr");
    Restart();
    auto& selectors = Locales::StartupSelectors();
    // Install has to cope with a list that holds a null and already has a selector for the saved
    // language. Called twice, it still leaves two selectors, with the command line's in front.
    selectors.push_back(nullptr);
    selectors.push_back(std::make_shared<SavedLocaleSelector>());
    LanguagePreference::Install();
    LanguagePreference::Install();
    ASSERT_EQ(selectors.size(), 2);
    EXPECT_TRUE(dynamic_cast<CommandLineLocaleSelector*>(selectors[0].get()));
    EXPECT_TRUE(dynamic_cast<SavedLocaleSelector*>(selectors[1].get()));

    Locales::Initialise();
    EXPECT_EQ(Localized::Current()->code, "fr");
    // The saved language is already the current one, so Restore has nothing to report.
    LanguagePreference::Restore();
    EXPECT_TRUE(log.Entries().empty());
    LanguagePreference::Choose(Locales::Find("en"));
    EXPECT_EQ(LanguagePreference::Saved(), "en");
    EXPECT_EQ(Localized::Get("go"), "Go");
}

TEST_F(LanguageChoice, OfTheCommandLineComesFirst) {
    LanguagePreference::SetSaved("fr");
    Application::SetCommandLine({"--language", "en"});
    LanguagePreference::Install();
    Locales::Initialise();
    // The command line wins for this run only: Restore doesn't go back to the saved French, and
    // the saved value isn't overwritten by English.
    EXPECT_EQ(Localized::Current()->code, "en");
    LanguagePreference::Restore();  // the first scene has loaded
    EXPECT_EQ(Localized::Current()->code, "en");
    EXPECT_EQ(LanguagePreference::Saved(), "fr");
}

TEST_F(LanguageChoice, IsToldThoughNoTextWasLookedUpYet) {
    Locales::Initialise();
    const Subscription counting = CountChanges();
    LanguagePreference::Choose(Locales::Find("fr"));
    EXPECT_EQ(changes, 1);
}

TEST_F(LanguageChoice, DecidesTheFormsOfChineseLetters) {
    WriteTable("ja", "{}");
    WriteTable("zh", "{}");
    World theWorld;
    Interface theInterface;
    auto* label = Add<Label>(AddCanvas(world->scene, "Canvas"), "Name", {.text = "a直"});
    // Gives the typefaces of the Latin letter and of the Chinese one. They are read anew on each
    // call, because a change of language may exchange the glyphs.
    auto fonts = [label] { return std::pair(label->Letters()[0].glyph->face, label->Letters()[1].glyph->face); };
    ShowTextsIn("zh");
    const auto chinese = fonts();
    ShowTextsIn("ja");
    const auto japanese = fonts();
    EXPECT_EQ(japanese.first, chinese.first);
    EXPECT_NE(japanese.second, chinese.second);
    // English has no forms of its own for such letters and shows the Chinese ones, even straight
    // after Japanese. The Latin letter keeps its typeface throughout.
    ShowTextsIn("en");
    EXPECT_EQ(fonts(), chinese);
}

TEST_F(LanguageChoice, IsAppliedAfterwardsWhenTheStartMissedIt) {
    LanguagePreference::Restore();  // nothing is saved
    LanguagePreference::SetSaved("fr");
    LanguagePreference::Restore();
    Locales::Initialise();
    EXPECT_EQ(Localized::Current()->code, "fr");
    // Install isn't called in this test. The saved language is applied all the same, and the log
    // tells once that it came late.
    EXPECT_EQ(log.Count("Langue posee apres coup (fr) : le selecteur"), 1);
}

// With an empty list of languages nothing fails: lookups give their key, and Install and Apply
// each leave a message in the log.
TEST_F(LanguageChoice, NeedsLanguages) {
    Locales::SetAvailable({});
    LanguagePreference::Install();
    EXPECT_EQ(Locales::StartupSelectors().size(), 1);
    EXPECT_EQ(log.Count("Aucun asset de reglages"), 1);
    Locales::Initialise();
    EXPECT_EQ(Localized::Get("go"), "go");
    LanguagePreference::Apply();
    EXPECT_EQ(log.Count("Aucune langue disponible"), 1);
}

}  // namespace
}  // namespace tovrik
