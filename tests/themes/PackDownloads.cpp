#include "themes/PackDownloads.h"

#include "engine/Frame.h"
#include "engine/base/Log.h"
#include "networking/EmptyWorkshop.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

struct FetchedPacks : CleanProcess {
    struct Workshop final : EmptyWorkshop {
        void Download(const std::string& id) override { asked.push_back(id); }
        bool IsDownloading(const std::string&) override { return isDownloading; }
        bool IsInstalled(const std::string&) override { return isInstalled; }
        float DownloadProgress(const std::string&) override { return progress; }
        void Unsubscribe(const std::string&, Callback<void(bool)> completed) override { answer = completed; }
        std::vector<std::string> asked;
        bool isDownloading = false, isInstalled = false;
        float progress = -1;
        Callback<void(bool)> answer;
    } workshop;
    World world;
    LogCapture log;

    FetchedPacks() { WorkshopServices::Set(&workshop); }
    void Pass(double seconds) {
        for (const double end = world.realTime + seconds; world.realTime < end;) RunFrame(0.1);
    }
};

}  // namespace

TEST_F(FetchedPacks, AreWatchedUntilTheyAreHere) {
    workshop.isDownloading = true;
    PackDownloads::Start("7");
    PackDownloads::Start("7");
    EXPECT_TRUE(PackDownloads::IsRunning("7"));
    workshop.progress = 0.42f;
    EXPECT_EQ(PackDownloads::Text("7"), "42 %");
    Pass(100);  // at the same place, but still under way
    EXPECT_TRUE(PackDownloads::IsRunning("7"));
    workshop.isInstalled = true;  // an older version
    Pass(1);
    EXPECT_TRUE(PackDownloads::IsRunning("7")) << "the newer one is still to come";
    int told = 0;
    const Subscription heard = PackDownloads::Changed.On([&](const std::string& id) { told += id == "7"; });
    workshop.isDownloading = false;
    Pass(1);
    EXPECT_FALSE(PackDownloads::IsRunning("7"));
    EXPECT_EQ(told, 1);
    EXPECT_FALSE(PackDownloads::HasStalled("7"));
}

TEST_F(FetchedPacks, CanBeAskedForAgainWhenNothingMoves) {
    PackDownloads::Start("7");
    Pass(30);
    workshop.progress = 0.1f;
    Pass(30);
    EXPECT_TRUE(PackDownloads::IsRunning("7"));
    Pass(20);
    EXPECT_TRUE(PackDownloads::HasStalled("7"));
    EXPECT_TRUE(log.Has("[Atelier] Aucun avancement sur l'item 7 depuis 45 s : veille arretee. "));
    PackDownloads::Start("7");
    EXPECT_TRUE(PackDownloads::IsRunning("7"));
    EXPECT_FALSE(PackDownloads::HasStalled("7"));
}

TEST_F(FetchedPacks, ThatAreGivenBackEndTheirDownloadAndStayWhereThatIsRefused) {
    workshop.isInstalled = workshop.isDownloading = true;
    PackDownloads::Start("7");
    std::string answers;
    PackDownloads::GiveBack("7", [&](bool isGone) { answers += isGone ? "gone " : "kept "; });
    EXPECT_FALSE(PackDownloads::IsRunning("7"));
    EXPECT_FALSE(PackDownloads::IsHere("7"));
    Pass(50);
    EXPECT_FALSE(PackDownloads::HasStalled("7"));
    workshop.answer(false);
    EXPECT_TRUE(PackDownloads::IsHere("7"));
    EXPECT_FALSE(PackDownloads::IsAnyLeaving());
    EXPECT_EQ(answers, "kept ");
    EXPECT_TRUE(log.Has("[Atelier] Suppression de 7 refusee par Steam : le pack est toujours installe."));
}

}  // namespace tovrik
