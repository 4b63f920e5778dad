#include "scoring/ZipaJudge.h"

#include <atomic>
#include <complex>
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
}

// One feature straight from its definition, with a plain Fourier sum.
double LogMel(const std::vector<float>& x, int frame, int band) {
    auto reflected = [&](int i) {
        int last = static_cast<int>(x.size()) - 1;
        return static_cast<double>(x[std::size_t(i < 0 ? -1 - i : i > last ? 2 * last + 1 - i : i)]);
    };
    int start = frame * 160 - 120;
    double mean = 0, energy = 0;
    for (int i = 0; i < 400; ++i) mean += reflected(start + i) / 400;
    auto mel = [](double hertz) { return 1127 * std::log(1 + hertz / 700); };
    double step = (mel(7600) - mel(20)) / 81, centre = mel(20) + (band + 1) * step;
    for (int bin = 0; bin < 256; ++bin) {
        double weight = 1 - std::abs(mel(bin * 31.25) - centre) / step;
        if (weight <= 0) continue;
        std::complex<double> sum = 0;
        for (int i = 0; i < 400; ++i) {
            double raised = reflected(start + i) - mean - 0.97 * (reflected(start + std::max(i - 1, 0)) - mean);
            double window = std::pow(0.5 - 0.5 * std::cos(2 * std::numbers::pi * i / 399), 0.85);
            sum += std::polar(raised * window, -2 * std::numbers::pi * bin * i / 512);
        }
        energy += weight * std::norm(sum);
    }
    return std::log(energy);
}

TEST(ZipaFbank, FollowsItsDefinition) {
    AudioSamplesRef sound = Noise(0.05f);
    std::vector<float> features = ZipaFbank::Compute(sound->Data());
    ASSERT_EQ(features.size(), 5U * 80);
    for (int frame = 0; frame < 5; ++frame)
        for (int band : {0, 1, 40, 79})
            EXPECT_NEAR(features[std::size_t(frame * 80 + band)], LogMel(sound->Data(), frame, band), 1e-5)
                << frame << ' ' << band;
}

struct ZipaJudgeTest : testing::Test {
    ~ZipaJudgeTest() override { Http::SetResponder({}); }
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
    EXPECT_EQ(lowReading->frames.size(), 50U);
    EXPECT_GT(lowReading->confidence, 0.5f);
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
