#include "themes/SoundTheme.h"

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/base/SeededRandom.h"

namespace tovrik {

namespace {

SoundReferenceRef Sound(const std::string& id) {
    auto sound = std::make_shared<SoundReference>(id);
    sound->BindExternalFile(id + ".wav", id, id, 0.5F);
    return sound;
}

SoundThemeRef Pack(const std::string& id, std::vector<SoundReferenceRef> sounds, SharedPictureRef picture = nullptr) {
    return SoundTheme::CreateExternal(id, id, "", std::move(sounds), std::move(picture), "");
}

}  // namespace

TEST(SoundTheme, TheSignatureKnowsThePlayableSoundsInAnyOrder) {
    EXPECT_EQ(Pack("p", {Sound("abc"), nullptr, std::make_shared<SoundReference>("silent")})->ContentSignature(),
              "1-6033cc93");
    EXPECT_EQ(Pack("p", {Sound("a"), Sound("b")})->ContentSignature(),
              Pack("q", {Sound("b"), Sound("a")})->ContentSignature());
    EXPECT_EQ(Pack("p", {std::make_shared<SoundReference>("silent")})->ContentSignature(), "0-811c9dc5");
}

TEST(SoundTheme, ADrawNeverRepeatsASoundWhileThereIsAnother) {
    const auto pack = Pack("p", {Sound("a"), Sound("b"), Sound("c")});
    for (int seed = 0; seed < 200; ++seed) {
        SeededRandom random(seed);
        const auto drawn = pack->PickRound(10, random);
        ASSERT_EQ(drawn.size(), 10U);
        for (std::size_t i = 1; i < drawn.size(); ++i) ASSERT_NE(drawn[i], drawn[i - 1]);
    }
    SeededRandom random(1);
    EXPECT_EQ(Pack("p", {Sound("a")})->PickRound(5, random).size(), 5U);
    EXPECT_TRUE(pack->PickRound(-1, random).empty());
}

TEST(SoundTheme, BannedSoundsStayOutUnlessNothingIsLeft) {
    const auto pack = Pack("p", {Sound("a"), Sound("b")});
    SeededRandom random(1);
    const std::set<std::string> banned{"a"};
    for (const auto& sound : pack->PickRound(4, random, &banned)) EXPECT_EQ(sound->Id(), "b");
    LogCapture log;
    const std::set<std::string> all{"a", "b"};
    EXPECT_EQ(pack->PickRound(4, random, &all).size(), 4U);
    EXPECT_EQ(log.Count("tous les sons jouables sont ecartes"), 1);
}

TEST(SoundTheme, AMixKnowsWhereItsSoundsComeFrom) {
    const auto picture = SharedPicture::FromPixels(Pixels(1, 1));
    const auto shared = Sound("shared"), own = Sound("own");
    const auto first = Pack("first", {shared}), second = Pack("second", {shared, own}, picture);
    const auto mix = SoundTheme::CreateMix("Both", {first, nullptr, second});
    EXPECT_EQ(mix->Count(), 3);
    EXPECT_EQ(mix->SourceOf(shared), first);
    EXPECT_EQ(mix->SourceOf(own), second);
    EXPECT_EQ(mix->ImageFor(own), picture);
    EXPECT_TRUE(mix->IsShareable());
}

}  // namespace tovrik
