#include "app/Launch.h"

#include <filesystem>
#include <map>
#include <regex>
#include <set>

#include "core/scenes/SceneLoader.h"
#include "core/scenes/ScreenFader.h"
#include "core/session/GameSession.h"
#include "core/switches/CreatorAccess.h"
#include "engine/Frame.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Application.h"
#include "engine/interface/Interface.h"
#include "engine/scene/World.h"
#include "localization/LanguagePreference.h"
#include "localization/Localized.h"
#include "tests/FakeMatchState.h"
#include "tests/FakeNetwork.h"
#include "tests/Fixtures.h"
#include "tests/Root.h"
#include "themes/HttpWorkshopService.h"
#include "themes/ThemeCatalog.h"
#include "ui/dialogs/PopupQueue.h"
#include "ui/dialogs/PrizeAnnouncer.h"
#include "ui/dialogs/Walls.h"

namespace tovrik {

struct ProgramStart : CleanProcess {
    // What hears the backend's verdicts must not outlive the run.
    ~ProgramStart() override {
        BanGate::ResetState();
        MaintenanceGate::ResetState();
        UpdateGate::ResetState();
        PrizeAnnouncer::ResetState();
        PopupQueue::ResetState();
    }

    LogCapture log;

    // Seconds from the first frame until the menu is wholly shown.
    double RunToMenu() {
        World world;
        Interface screen;
        Launch::Run();
        const Ref<SceneLoader> loader = SceneLoader::Instance();
        bool isThere = false;
        const Subscription heard = loader->SceneLoadCompleted.On([&] { isThere = true; });
        while (!isThere && world.realTime < 10) RunFrame(1.0 / 60);
        EXPECT_EQ(SceneLoader::ActiveScene(), SceneNames::MainMenu);
        EXPECT_EQ(ScreenFader::Instance()->Progress(), 1);
        playerId = GameSession::Instance()->LocalPlayerId();
        language = Localized::Current() ? Localized::Current()->code : "";
        return world.realTime;
    }
    std::string playerId, language;
};

TEST_F(ProgramStart, LeadsThroughTheBootSceneToTheMenu) {
    // The boot's 0.3 s, closing a screen that is black already, holding it for the menu's pictures and opening it.
    EXPECT_LT(RunToMenu(), 0.3 + 0.3 + SceneLoader::LongestWaitForPictures + 0.45 + 0.5);
    EXPECT_TRUE(log.Has("[Boot] TOVRIK v" + Application::Version() + " - joueur local " + playerId));
    EXPECT_FALSE(log.Has(LogLevel::Error, ""));
}

TEST_F(ProgramStart, EverySceneCanBeReached) {
    World world;
    Interface screen;
    Launch::Run();
    const auto waitFor = [&](const char* name) {
        while (SceneLoader::Instance()->IsLoading() || SceneLoader::ActiveScene() != name) {
            RunFrame(1.0 / 60);
            ASSERT_LT(world.realTime, 60) << name;
        }
    };
    const FakeNetwork::Installed network;
    CreatorAccess::ForceForTesting(true);
    waitFor(SceneNames::MainMenu);
    for (const char* name : SceneNames::All) {
        if (name == std::string_view(SceneNames::Boot)) continue;  // leads on by itself
        SceneLoader::Instance()->Load(name);
        waitFor(name);
    }
    for (const LogCapture::Entry& entry : log.Entries()) EXPECT_NE(entry.level, LogLevel::Error) << entry.text;
}

TEST_F(ProgramStart, NothingPilesUpFromSceneToScene) {
    World world;
    Interface screen;
    Launch::Run();
    const auto run = [&](double seconds) {
        for (const double end = world.realTime + seconds; world.realTime < end;) RunFrame(1.0 / 30);
    };
    const FakeNetwork::Installed network;
    run(10);
    struct Kept {
        std::size_t components, routines, tweens, all;
        bool operator==(const Kept&) const = default;
    };
    std::vector<Kept> kept;
    for (int evening = 0; evening < 3; ++evening) {
        for (const char* name : {SceneNames::Lobby, SceneNames::Game, SceneNames::Results, SceneNames::MainMenu}) {
            SceneLoader::Instance()->Load(name);
            run(12);
        }
        const World::Load load = world.Busy();
        kept.push_back({load.components, load.routines, load.tweens, world.FindAll<Component>(WithInactive).size()});
    }
    EXPECT_EQ(kept[2], kept[1]);  // the first time, panels are made that stay
}

TEST_F(ProgramStart, DownloadedPacksCanBePlayedAtOnce) {
    const Path pack = HttpWorkshopService::Root() / "7";
    Files::Replace(pack / "theme.json", R"({"id":"p","author":"Zoe","sounds":[{"id":"s","file":"a.wav"}]})");
    Files::Replace(pack / "a.wav", "RIFF");
    World world;
    Interface screen;
    Launch::Run();
    EXPECT_TRUE(ThemeCatalog::Find("p"));
}

TEST_F(ProgramStart, ASecondStartRemembersThePlayer) {
    RunToMenu();
    const std::string before = playerId;
    LanguagePreference::SetSaved("fr");
    Restart();
    ResetEngine();
    RunToMenu();
    EXPECT_EQ(playerId, before);
    EXPECT_EQ(language, "fr");
}

TEST_F(ProgramStart, NothingOfTheLastRunsRoomIsLeft) {
    FakeNetwork::Installed network;
    FakeMatchState match;
    MatchStateProvider::Set(&match);
    MatchResumeHint::Set(3, 1, 0, 7);
    RunToMenu();
    EXPECT_EQ(network.service.use_count(), 1);
    EXPECT_NE(MatchStateProvider::Current(), &match);
    EXPECT_FALSE(MatchResumeHint::Has);
}

// A holder that is forgotten keeps what the last run left in it.
TEST(LaunchList, ResetsEveryHolder) {
    std::string sources;
    std::map<std::string, std::string> resets, bases;  // by holder
    std::set<std::string> templates, keeping;
    const std::regex type("^(template .*)?(?:class|struct) (\\w+)(?:.* public (\\w+)<)?"),
        reset("static void (ResetState|ResetStatics|ResetConnectionState)\\("),
        kept("static inline (?!const |Event<|Ref<|std::shared_ptr<const )\\w");
    for (const auto& entry : std::filesystem::recursive_directory_iterator(RepositoryRoot() / "src")) {
        const std::string text = entry.is_regular_file() ? Files::ReadText(entry.path()).value_or("") : "";
        if (entry.path().extension() == ".cpp") sources += text;
        if (entry.path().extension() != ".h" || entry.path().string().find("/engine/") != std::string::npos) continue;
        std::string name;
        for (const std::string& line : Split(text, '\n')) {
            std::smatch found;
            if (std::regex_search(line, found, type)) {
                name = found[2];
                if (found[1].matched) templates.insert(name);
                if (found[3].matched) bases[name] = found[3];
            }
            if (std::regex_search(line, found, reset)) resets[name] = found[1];
            if (std::regex_search(line, kept)) keeping.insert(name);
        }
    }
    for (const auto& [holder, base] : bases)
        if (const auto inherited = resets.find(base); inherited != resets.end())
            resets.emplace(holder, inherited->second);
    EXPECT_GT(resets.size(), 30U);
    for (const char* name : {"MatchResumeHint",                         // whose reset has another name
                             "CosmeticCatalog", "RokiBucksIcons",       // what files of the game say
                             "Overlay", "ServiceHolder",                // emptied by those who fill them
                             "OnlineNetworkService", "VoiceDirector"})  // switches for debugging
        keeping.erase(name);
    for (const std::string& holder : keeping) EXPECT_TRUE(resets.contains(holder)) << holder << " has no ResetState";
    for (const auto& [holder, name] : resets) {
        const std::string call = holder + "::" + name + "();";
        if (!templates.contains(holder)) EXPECT_NE(sources.find(call), std::string::npos) << call << " is missing";
    }
}

}  // namespace tovrik
