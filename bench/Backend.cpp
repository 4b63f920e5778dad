// What a busy launch costs the main thread: the longest frame while fifteen answers are asked for at once and arrive,
// beside the same frames with nothing to do. Only the main thread's own time counts.
#include <benchmark/benchmark.h>
#include <chrono>
#include <thread>

#include "Measure.h"
#include "backend/Leaderboard.h"
#include "backend/MobileAccount.h"
#include "backend/TovrikBackend.h"
#include "core/Deployment.h"
#include "core/session/GameSession.h"
#include "engine/base/Log.h"
#include "engine/web/Http.h"
#include "services/backend/BackendServer.h"

namespace tovrik {
namespace {

struct Launch {
    BackendServer server;
    LogCapture log;
    World w;
    double longest = 0;

    Launch() {
        server.Start();
        Deployment::SetForTests({.backendBaseUrl = server.Url()});
        const BackendAccount anna = server.AddAccount({.handle = "Anna"});
        MobileAccount::Store(anna.id, "Anna", anna.token);
        GameSession::Instance()->ApplyPlatformIdentity(anna.id, "Anna", "FR");
        TovrikBackend::Install();
    }
    ~Launch() { Http::Reset(); }

    template <class Work> void Frame(Work work) {
        const double begin = ThreadSeconds();
        work();
        w.Update(0.016);
        w.EndFrame();
        longest = std::max(longest, ThreadSeconds() - begin);
    }
    void FramesUntilAnswered() {
        do {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Frame([] {});
        } while (Http::Running() > 0);
    }
};

void AskForEverything() {
    TovrikBackend& backend = *TovrikBackend::Instance();
    Leaderboard::Fetch(Leaderboard::Scope::World, {}, true);
    Leaderboard::Fetch(Leaderboard::Scope::Country, {}, true);
    backend.FetchGeneralSettings();
    backend.RefreshBanStatus();
    backend.FetchThemeStats([](const auto&) {});
    backend.FetchThemeCategories([](const auto&) {});
    backend.FetchDailyThemes([](const auto&) {});
    backend.FetchVerifiedCreators([](const auto&) {});
    backend.FetchRoomInfos({}, [](const auto&) {});
    backend.FetchInviteCode([](const auto&) {});
    for (const char* operation :
         {"DorivSeason.php?action=GetSeason", "DorivTransac.php?action=GetWallet", "DorivTransac.php?action=GetCatalog",
          "DorivProfile.php?action=GetProfile", "Doriv.php?action=GetRecentPlayers"}) {
        backend.Start(CallApi({.operation = operation, .sender = ApiSender::LocalPlayer}, [](const ApiAnswer& answer) {
            if (answer.IsSuccess()) benchmark::DoNotOptimize(Json::Parse(answer.body));
        }));
    }
}

void MeasureLaunch(benchmark::State& state, void (*work)()) {
    Launch launch;
    launch.FramesUntilAnswered();
    for (auto _ : state) {
        launch.longest = 0;
        launch.Frame(work);
        launch.FramesUntilAnswered();
        state.SetIterationTime(launch.longest);
    }
    if (launch.log.Has("non lu") || launch.log.Has("sans reponse")) state.SkipWithError("the backend didn't answer");
}

void LongestFrameFloor(benchmark::State& state) {
    MeasureLaunch(state, [] {});
}
BENCHMARK(LongestFrameFloor)->UseManualTime()->Iterations(100)->Unit(benchmark::kMicrosecond);

void LongestFrameOfABusyLaunch(benchmark::State& state) { MeasureLaunch(state, AskForEverything); }
BENCHMARK(LongestFrameOfABusyLaunch)->UseManualTime()->Iterations(100)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace tovrik
