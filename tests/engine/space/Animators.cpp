#include "engine/space/Animator.h"
#include "tests/engine/space/Fixture.h"

namespace tovrik {

// One bone that each clip lifts to a height of its own.
struct Animators : SpaceTest {
    static std::shared_ptr<const Model> MakeModel() {
        auto model = std::make_shared<Model>();
        model->skeleton.bones.push_back({.name = "Root"});
        auto add = [&](const char* name, float length, float height, bool loops) {
            auto clip = std::make_shared<Clip>();
            *clip = {.name = name, .length = length, .loops = loops};
            clip->tracks.push_back(
                {.bone = "Root", .times = {0, length}, .positions = {{0, height, 0}, {0, height, 0}}});
            model->clips.push_back(clip);
        };
        add("Idle", 2, 0, true);
        add("Trot", 1, 1, true);
        add("Yell", 1.5f, 5, false);
        add("Reveal", 0.5f, 9, false);
        return model;
    }
    Animator* animator = New({3, 0, 0})->Add<Animator>(MakeModel());
    float Height() const { return animator->BoneInWorld("Root").origin.y; }
};

TEST_F(Animators, StandingAndWalkingBlendByADampedNumber) {
    animator->SetNumber("animSpeed", 0.5f);
    Pass(0.1);
    EXPECT_NEAR(Height(), 0.5f, 1e-4);
    animator->SetNumber("animSpeed", 1, 0.3f);
    Pass(0.15, 10);
    const float halfway = Height();
    EXPECT_GT(halfway, 0.6f);
    EXPECT_LT(halfway, 0.95f);
    Pass(0.6, 10);
    EXPECT_NEAR(Height(), 1, 0.01);
    EXPECT_EQ(animator->node->Transform().Position(), (Vec3{3, 0, 0}));
}

TEST_F(Animators, ParametersAreFoundByNameAndKind) {
    EXPECT_TRUE(animator->Has("animSpeed", ParameterKind::Number));
    EXPECT_FALSE(animator->Has("animSpeed", ParameterKind::Trigger));
    EXPECT_FALSE(animator->SetNumber("Yelling", 1));
    EXPECT_FALSE(animator->SetTrigger("Dance"));
}

TEST_F(Animators, ATriggerPlaysOnceUnlessWithdrawn) {
    animator->SetTrigger("Yelling");
    animator->ResetTrigger("Yelling");
    Pass(0.1);
    EXPECT_FALSE(animator->IsTriggered());

    animator->SetTrigger("Yelling");
    Pass(0.6, 12);
    EXPECT_TRUE(animator->IsTriggered());
    EXPECT_NEAR(Height(), 5, 1e-3);
    EXPECT_GT(animator->NormalisedTime(), 0.3f);
    Pass(1.2, 24);
    EXPECT_FALSE(animator->IsTriggered());
    EXPECT_NEAR(Height(), 0, 1e-3);
}

TEST_F(Animators, NothingJumpsWhenAClipBeginsEndsOrIsCut) {
    float last = Height(), furthest = 0;
    const auto watch = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            RunFrame(1.0 / 60);
            furthest = std::max(furthest, std::abs(Height() - last));
            last = Height();
        }
    };
    animator->Play(animator->GetModel().FindClip("Reveal"));
    watch(15);
    animator->StopClip();  // in its middle
    watch(5);
    animator->SetTrigger("Yelling");
    watch(30);
    animator->SetNumber("animSpeed", 1, 0.15f);  // who walks doesn't yell any more
    EXPECT_FALSE(animator->IsTriggered());
    watch(60);
    EXPECT_NEAR(Height(), 1, 0.01f);
    EXPECT_LT(furthest, 1.1f);  // of 9
}

TEST_F(Animators, NormalisedTimeGrowsOverLoopsAtTheGivenSpeed) {
    Pass(0.3);
    const float before = animator->NormalisedTime();
    animator->speed = 2;
    for (int i = 0; i < 50; ++i) Pass(0.1);
    EXPECT_NEAR(animator->NormalisedTime() - before, 5, 1e-3);
}

TEST_F(Animators, ClipsRunSmoothlyAfterADay) {
    const auto dance = animator->GetModel().FindClip("Idle");
    animator->Play(dance, 1, true);
    const double day = 86'400;
    animator->SetClipTime(day);
    for (int i = 0; i < 60; ++i) RunFrame(1.0 / 60);
    EXPECT_NEAR(animator->ClipTime() - day, 1, 1e-4);
}

TEST_F(Animators, ASingleClipCoversEverythingAndGivesItBack) {
    const auto reveal = animator->GetModel().FindClip("Reveal");
    animator->SetTrigger("Yelling");
    animator->Play(reveal);
    Pass(0.2);
    EXPECT_EQ(Height(), 9);
    EXPECT_NEAR(animator->ClipTime(), 0.2f, 1e-5);
    animator->SetClipTime(0.45f);
    Pass(0.1);
    EXPECT_EQ(animator->PlayingClip(), nullptr);
    EXPECT_NE(Height(), 9);

    animator->Play(reveal, 1, true);  // round and round, whatever the clip itself does
    Pass(3, 30);
    EXPECT_EQ(animator->PlayingClip(), reveal.get());
    animator->StopClip();
    Pass(0.2);
    EXPECT_EQ(Height(), 0);
}

}  // namespace tovrik
