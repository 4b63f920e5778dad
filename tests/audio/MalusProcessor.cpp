#include "audio/effects/MalusProcessor.h"

#include <gmock/gmock.h>

#include "audio/effects/MalusMixer.h"
#include "audio/effects/MalusSettings.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/sound/AudioMixer.h"
#include "gameplay/DeterministicDraw.h"
#include "tests/audio/Sounds.h"

namespace tovrik {
namespace {

using testing::ElementsAre;

struct MalusProcessorTest : testing::Test {
    MalusProcessorTest() { MalusSettings::SetCurrent({}); }
    ~MalusProcessorTest() override { MalusSettings::ResetState(), AudioMixer::Reset(); }
    LogCapture log;
};

struct Rendered {
    MalusType type;
    float roll;
    bool operator==(const Rendered&) const = default;
};
std::vector<Rendered> rendered;

std::vector<MalusApplied> List(std::initializer_list<MalusType> types) {
    std::vector<MalusApplied> maluses;
    for (MalusType type : types) maluses.push_back({.type = type});
    return maluses;
}

AudioSamplesRef Note(const AudioSamplesRef& take, MalusType type, float roll) {
    if (type == MalusType::BitCrush) throw std::runtime_error("no bits left");
    rendered.push_back({type, roll});
    return Constant(1, take->Length() + 1);
}

AudioSamplesRef Render(const std::vector<MalusApplied>& maluses, const AudioSamplesRef& take = Constant(1, 1)) {
    rendered.clear();
    return MalusProcessor::Process(take, maluses, 77, 2, &Note);
}

TEST_F(MalusProcessorTest, RendersInOrderOfPriorityWithTheRollsOfTheList) {
    auto roll = [](int index) { return DeterministicDraw::Chance(77, 2, index); };
    std::vector<MalusApplied> maluses =
        List({MalusType::Echo, MalusType::Autotune, MalusType::Screamer, MalusType::PitchShift, MalusType::Echo});
    EXPECT_EQ(Render(maluses)->Length(), 6);
    EXPECT_THAT(rendered, ElementsAre(Rendered{MalusType::Autotune, roll(1)}, Rendered{MalusType::Echo, roll(0)},
                                      Rendered{MalusType::PitchShift, roll(3)}, Rendered{MalusType::Echo, roll(4)},
                                      Rendered{MalusType::Screamer, roll(2)}));
    EXPECT_EQ(MalusProcessor::RollFor(maluses, MalusType::Echo, 77, 2), roll(0));
    EXPECT_EQ(MalusProcessor::RollFor(maluses, MalusType::Tremor, 77, 2), -1);
}

TEST_F(MalusProcessorTest, AFailingEffectIsLeftOut) {
    EXPECT_EQ(Render(List({MalusType::BitCrush, MalusType::Echo}))->Length(), 2);
    EXPECT_TRUE(
        log.Has(LogLevel::Error, "[Malus] BitCrush a echoue sur cette prise : elle est diffusee sans cet effet."));
    EXPECT_TRUE(log.Has(LogLevel::Error, "no bits left"));
}

TEST_F(MalusProcessorTest, LeavesAloneWhatIsNotItsOwn) {
    AudioSamplesRef take = Constant(1, 5), empty = Sound({});
    EXPECT_EQ(Render({}, take), take);
    EXPECT_EQ(Render(List({MalusType::Echo}), empty), empty);
    EXPECT_EQ(Render(List({MalusType::WitchCackle}), take), take);
    EXPECT_FALSE(Render(List({MalusType::Echo}), nullptr));
}

TEST_F(MalusProcessorTest, SaturationMayPlayLive) {
    std::vector<MalusApplied> maluses = List({MalusType::Saturation});
    auto played = [&] {
        MalusMixer::Apply(maluses);
        return std::pair(AudioMixer::GetValue("VoiceSaturation"), AudioMixer::GetValue("VoiceGain"));
    };
    EXPECT_EQ(Render(maluses)->Length(), 2);
    EXPECT_EQ(played(), std::pair(std::optional(0.0f), std::optional(0.0f)));

    MalusSettings live;
    live.saturationOffline = false;
    live.saturationGain = 0;
    MalusSettings::SetCurrent(live);
    EXPECT_EQ(Render(maluses)->Length(), 1);
    EXPECT_EQ(played(), std::pair(std::optional(1.0f), std::optional(-40.0f)));
    MalusMixer::Clear();
    EXPECT_EQ(AudioMixer::GetValue("VoiceSaturation"), 0.0f);
}

TEST_F(MalusProcessorTest, NamesThePenalties) {
    EXPECT_EQ(MalusProcessor::DisplayName(MalusType::None), "");
    EXPECT_EQ(MalusProcessor::DisplayName(MalusType::Autotune), "AUTOTUNE");
    EXPECT_EQ(MalusProcessor::DisplayName(MalusType::WitchCackle), "WITCH");
    EXPECT_EQ(MalusProcessor::DisplayName(static_cast<MalusType>(99)), "");
    EXPECT_EQ(MalusProcessor::DisplayName(static_cast<MalusType>(-1)), "");
}

TEST(MalusSettings, WeighOnTheScore) {
    MalusSettings settings;
    EXPECT_EQ(settings.DivisorFor(MalusType::Cutouts), 2);
    EXPECT_EQ(settings.DivisorFor(MalusType::None), 1);
    EXPECT_EQ(settings.DivisorFor(static_cast<MalusType>(99)), 1);
    EXPECT_EQ(settings.ImposedScoreFor(MalusType::Echo), -1);
    settings.imposedScores = {{static_cast<int>(MalusType::Echo), -5}, {static_cast<int>(MalusType::Crap), 30}};
    EXPECT_EQ(settings.ImposedScoreFor(MalusType::Echo), 0);
    EXPECT_EQ(settings.ImposedScoreFor(MalusType::Crap), 30);
}

TEST(MalusSettings, TheShippedFileHoldsTheDefaults) {
    MalusSettings::ResetState();
    EXPECT_EQ(MalusSettings::Current().name, "MalusSettings");
    EXPECT_EQ(ToJsonText(MalusSettings::Current()), ToJsonText(MalusSettings()));
    MalusSettings::ResetState();
}

}  // namespace
}  // namespace tovrik
