#include "scoring/ZipaJudge.h"

#include <atomic>
#include <gmock/gmock.h>
#include <thread>

#include "engine/base/Log.h"
#include "engine/base/Workers.h"
#include "engine/web/Http.h"
#include "scoring/ContentCheck.h"
#include "scoring/ZipaFbank.h"
#include "tests/audio/Sounds.h"
#include "tests/scoring/TinyModel.h"

namespace tovrik {
namespace {

using testing::Each;

TEST(ZipaFbank, GivesEightyBandsEveryTenMilliseconds) {
    for (auto [samples, frames] : {std::pair(0, 0), {399, 0}, {400, 3}, {16000, 100}, {16081, 101}})
        EXPECT_EQ(ZipaFbank::Compute(Constant(0, samples)->Data()).size(), std::size_t(frames) * 80) << samples;
    EXPECT_THAT(ZipaFbank::Compute(Constant(0.5f, 1600)->Data()), Each(std::log(1.1920929e-07f)));

    std::vector<float> bands = ZipaFbank::Compute(Sine(1000, 0.1f)->Data());
    auto middle = bands.begin() + 5 * 80;  // 1000 Hz is 1000 mel; band 27 has its centre at 984, the next at 1018
    EXPECT_EQ(std::max_element(middle, middle + 80) - middle, 27);
}

struct ZipaJudgeTest : testing::Test {
    ~ZipaJudgeTest() override {
        ContentJudges::ResetState();
        Http::SetResponder({});
    }
    static std::string Store(const char* name, std::span<const std::uint8_t> bytes) {
        Path file = Files::TemporaryFolder() / name;
        Files::Replace(file, bytes);
        return file.string();
    }
    std::shared_ptr<ZipaJudge> judge = std::make_shared<ZipaJudge>();
    AudioSamplesRef low = Sine(300, 0.5f), high = Sine(3000, 0.5f);
    LogCapture log;
};

TEST_F(ZipaJudgeTest, StaysUnreadyWithoutAUsableModel) {
    judge->BeginLoad("/nowhere/model.onnx");
    Workers::JoinAll();
    EXPECT_TRUE(log.Has(LogLevel::Warning,
                        "[Contenu] Modele absent (/nowhere/model.onnx) : la note se fait sans juge de contenu."));
    judge->LoadNow(Store("junk.onnx", ByteList(100, 7)));
    EXPECT_TRUE(log.Has(LogLevel::Warning, "[Contenu] Chargement du modele impossible : "));
    Http::SetResponder([](const HttpRequest&) {
        HttpOutcome outcome;
        outcome.error = "no network";
        return outcome;
    });
    judge->BeginLoad("jar:file:///game.apk!/assets/model.onnx");
    Http::Deliver();
    EXPECT_TRUE(log.Has(LogLevel::Warning,
                        "[Contenu] Modele introuvable (no network) : la note se fait sans juge de contenu."));
    EXPECT_FALSE(judge->Ready());
    EXPECT_FALSE(judge->Read(low));
}

TEST_F(ZipaJudgeTest, IsInstalledOnceAndTheGameWorksWithoutItsModel) {
    ZipaJudge::Install();
    std::shared_ptr<IContentJudge> installed = ContentJudges::Current();
    ASSERT_TRUE(installed);
    ZipaJudge::Install();
    EXPECT_EQ(ContentJudges::Current(), installed);
    Workers::JoinAll();
    EXPECT_EQ(ContentCheck::Evaluate(low, high, ScoringSettings::Default()), ContentVerdict::Skipped());
}

// What follows runs a real network.
struct ZipaJudgeReading : ZipaJudgeTest {
    void SetUp() override {
        if (!PhoneModel::IsSupported())
            GTEST_SKIP() << "built without ONNX Runtime: it could not be fetched when the build was set up";
        model = Store("tiny.onnx", TinyModel::Bytes());
    }
    std::string model;
};

TEST_F(ZipaJudgeReading, HearsWhatASoundIsMadeOf) {
    judge->BeginLoad(model);
    Workers::JoinAll();
    ASSERT_TRUE(judge->Ready());
    EXPECT_TRUE(log.Has("[Contenu] Juge de contenu pret (ZIPA-small, 0 Mo, "));
    PhoneticReadingRef lowReading = judge->Read(low), highReading = judge->Read(high);
    ASSERT_TRUE(lowReading && highReading);
    EXPECT_EQ(lowReading->Frames.size(), 50U);
    EXPECT_GT(lowReading->Confidence, 0.5f);
    EXPECT_GT(ContentCheck::Similarity(*lowReading, *judge->Read(Sine(310, 0.4f, 0.5f, 44100)), 0.4f), 0.9f);
    EXPECT_LT(ContentCheck::Similarity(*lowReading, *highReading, 0.4f), 0.5f);
    EXPECT_FALSE(judge->Read(Sine(300, 0.02f)));
    EXPECT_FALSE(judge->Read(Sound({})));
    EXPECT_FALSE(judge->Read(nullptr));
}

TEST_F(ZipaJudgeReading, MayGoWhileOthersRead) {
    judge->LoadNow(model);
    ASSERT_TRUE(judge->Ready());
    std::atomic<int> readings = 0;
    std::vector<std::thread> readers;
    for (int i = 0; i < 3; ++i)
        readers.emplace_back([&] {
            while (judge->Read(low)) ++readings;  // until it is gone
        });
    while (readings < 10) std::this_thread::yield();
    judge->Dispose();
    for (std::thread& reader : readers) reader.join();
    EXPECT_FALSE(log.Has("Lecture impossible"));
    judge->LoadNow(model);  // a load that ends after that changes nothing
    EXPECT_FALSE(judge->Ready());
}

}  // namespace
}  // namespace tovrik
