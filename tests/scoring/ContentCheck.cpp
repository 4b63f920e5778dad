#include "scoring/ContentCheck.h"

#include <cmath>
#include <functional>
#include <gmock/gmock.h>
#include <stdexcept>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "scoring/ImitationScorer.h"
#include "tests/audio/Sounds.h"

namespace tovrik {
namespace {

using testing::ElementsAre;
using testing::FloatNear;

struct FakeJudge : IContentJudge {
    bool isReady = true;
    std::function<PhoneticReadingRef(const AudioSamplesRef&)> read;
    int readings = 0;
    bool Ready() const override { return isReady; }
    PhoneticReadingRef Read(const AudioSamplesRef& samples) override {
        ++readings;
        return read(samples);
    }
};

PhoneticReadingRef Reading(std::vector<std::vector<float>> frames, float confidence = 1) {
    auto reading = std::make_shared<PhoneticReading>();
    reading->frames = std::move(frames);
    reading->confidence = confidence;
    return reading;
}

struct ContentCheckTest : testing::Test {
    ContentCheckTest() {
        Files::SetDataFolder(folder);
        Settings::Reload();
        ContentJudges::SetCurrent(judge);
        // What is said is the sign of the sound: two things, whose likeness is `similarity`.
        judge->read = [this](const AudioSamplesRef& sound) {
            float rest = std::sqrt(1 - similarity * similarity);
            return Reading({sound->Data()[0] < 0 ? std::vector{similarity, rest} : std::vector{1.0f, 0.0f}},
                           confidence);
        };
    }
    ~ContentCheckTest() override {
        ContentJudges::ResetState();  // its judge reads what ends here
        Settings::DeleteAll();
        Files::DeleteFolder(folder);
    }
    ContentVerdict Evaluate() { return ContentCheck::Evaluate(Constant(0.5f, 100), Constant(-0.5f, 100), settings); }

    Path folder = Files::TemporaryFolder() / "content-check";
    std::shared_ptr<FakeJudge> judge = std::make_shared<FakeJudge>();
    ScoringSettingsRef settings = ScoringSettings::Default();
    float confidence = 1, similarity = 0;
    LogCapture log;
};

TEST_F(ContentCheckTest, WeighsBySimilarityAndConfidence) {
    struct Case {
        float confidence, similarity, weight, multiplier;
    };
    for (const Case& c :
         {Case{1, 0.1f, 1, 0}, {1, 0.5f, 1, 1}, {0.475f, 0.31f, 0.5f, 0.75f}, {0.55f, 0.31f, 1, 0.5f}}) {
        confidence = c.confidence;
        similarity = c.similarity;
        ContentVerdict verdict = Evaluate();
        EXPECT_TRUE(verdict.checked);
        EXPECT_EQ(verdict.referenceConfidence, c.confidence);
        EXPECT_NEAR(verdict.weight, c.weight, 1e-5f);
        EXPECT_NEAR(verdict.similarity, c.similarity, 1e-5f);
        EXPECT_NEAR(verdict.multiplier, c.multiplier, 1e-5f);
    }
    judge->readings = 0;
    confidence = 0.4f;
    EXPECT_EQ(Evaluate(), (ContentVerdict{true, 0.4f, 0, -1, 1}));
    EXPECT_EQ(judge->readings, 1);
}

TEST_F(ContentCheckTest, NeverMakesScoringFail) {
    judge->read = [](const AudioSamplesRef&) { return nullptr; };
    EXPECT_EQ(Evaluate(), ContentVerdict::Skipped());
    judge->read = [](const AudioSamplesRef&) -> PhoneticReadingRef { throw std::runtime_error("out of breath"); };
    EXPECT_EQ(Evaluate(), ContentVerdict::Skipped());
    EXPECT_TRUE(log.Has(LogLevel::Warning, "[Contenu] Analyse impossible, note sans juge de contenu : out of breath"));
    judge->isReady = false;
    judge->readings = 0;
    EXPECT_EQ(Evaluate(), ContentVerdict::Skipped());
    EXPECT_EQ(judge->readings, 0);
}

TEST_F(ContentCheckTest, LowersTheScoreOfOtherWords) {
    judge->read = [this](const AudioSamplesRef&) {
        return judge->readings == 1 ? Reading({{1, 0}}) : Reading({{0.31f, std::sqrt(1 - 0.31f * 0.31f)}});
    };
    ScoreResult result = ImitationScorer::Score(Sine(200, 1), Sine(200, 1), settings, true);
    EXPECT_NEAR(result.score, 50, 0.01f);
    EXPECT_TRUE(result.content.checked);
}

TEST_F(ContentCheckTest, KeepsTheReadingOfAReferenceWhileItLives) {
    AudioSamplesRef reference = Constant(0.5f, 100);
    ContentCheck::Prewarm(reference, settings);
    ContentCheck::Prewarm(reference, settings);
    EXPECT_EQ(judge->readings, 1);
    // Equal sounds are others, even where a dead one lay.
    for (int i = 0; i < 20; ++i) ContentCheck::Prewarm(Constant(0.5f, 100), settings);
    EXPECT_EQ(judge->readings, 21);
    ContentCheck::Prewarm(Sound({}), settings);
    ContentCheck::Prewarm(nullptr, settings);
    EXPECT_EQ(judge->readings, 21);
}

TEST_F(ContentCheckTest, ServerAndDeviceSwitchItOff) {
    EXPECT_TRUE(ContentCheck::Available(settings));
    EXPECT_FALSE(ContentCheck::Available(nullptr));
    for (auto [raw, isOff] : {std::pair("  ", false), {" \"FALSE\" ", true}, {"0", true}, {"", true}, {"no", false}}) {
        ContentCheck::ApplyRemote(raw);
        EXPECT_EQ(ContentCheck::RemoteDisabled(), isOff) << raw;
        EXPECT_EQ(ContentCheck::Available(settings), !isOff) << raw;
    }
    EXPECT_EQ(log.Count("COUPE par le serveur"), 1);
    EXPECT_EQ(log.Count("rendu par le serveur"), 1);

    ContentCheck::SetLocalOff(true);
    EXPECT_FALSE(ContentCheck::Available(settings));
    ContentCheck::ResetState();
    EXPECT_FALSE(ContentCheck::Available(settings));
    EXPECT_EQ(log.Count("Juge de contenu COUPE sur ce poste"), 1);
    ContentCheck::SetLocalOff(false);
    EXPECT_TRUE(ContentCheck::Available(settings));
    ContentJudges::ResetState();
    EXPECT_FALSE(ContentCheck::Available(settings));
}

TEST(ContentCheck, SimilarityFollowsThePace) {
    std::vector<float> a = {1, 0}, b = {0, 1};
    auto similarity = [](const PhoneticReadingRef& x, const PhoneticReadingRef& y) {
        return ContentCheck::Similarity(*x, *y, 0.4f);
    };
    EXPECT_EQ(similarity(Reading({a, b}), Reading({a, a, a, b, b})), 1);
    EXPECT_EQ(similarity(Reading({a}), Reading({a, a, a, a})), 1);
    EXPECT_EQ(similarity(Reading({a}), Reading({b})), 0);
    EXPECT_EQ(similarity(Reading({}), Reading({a})), 0);
    EXPECT_EQ(similarity(Reading({a, a}), Reading({a, b})), 0.5f);
    EXPECT_EQ(ContentCheck::Ramp(0.5f, 0.5f, 0.5f), 1);
    EXPECT_EQ(ContentCheck::Ramp(0.49f, 0.5f, 0.5f), 0);
}

TEST(ContentCheck, PreparesSoundsForTheJudge) {
    AudioSamplesRef prepared = ContentCheck::Prepare(Sound({0.1f, -0.2f}, 8000));
    EXPECT_EQ(prepared->SampleRate(), 16000);
    EXPECT_THAT(prepared->Data(), ElementsAre(FloatNear(0.45f, 1e-6f), FloatNear(-0.225f, 1e-6f),
                                              FloatNear(-0.9f, 1e-6f), FloatNear(-0.9f, 1e-6f)));
}

TEST(PhoneticReading, KeepsMomentsWithPhones) {
    auto logs = [](std::vector<float> probabilities) {
        for (float& p : probabilities) p = std::log(p);
        return probabilities;
    };
    constexpr int skip[] = {0, 99, -1};
    // Clear phones; silence; a phone that is the likeliest although the phones together stay below the floor.
    std::vector<float> rows = logs({0.2f, 0.6f, 0.2f, 0.9f, 0.05f, 0.05f, 0.1f, 0.15f, 0.05f});
    PhoneticReadingRef reading = PhoneticReading::FromLogProbs(rows, 3, 3, skip);
    ASSERT_EQ(reading->frames.size(), 1U);
    EXPECT_THAT(reading->frames[0], ElementsAre(FloatNear(0.9487f, 1e-4f), FloatNear(0.3162f, 1e-4f)));
    EXPECT_NEAR(reading->confidence, (0.6f + 0.15f) / 2, 1e-6f);
    EXPECT_EQ(PhoneticReading::FromLogProbs(logs({0.9f, 0.1f}), 1, 2, skip)->confidence, 0);
    EXPECT_TRUE(PhoneticReading::FromLogProbs({}, 0, 3, skip)->IsEmpty());
}

}  // namespace
}  // namespace tovrik
