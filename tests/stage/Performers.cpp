#include "core/choices/RevealAnimationCatalog.h"
#include "engine/space/Animator.h"
#include "engine/space/ParticleSystem.h"
#include "stage/RevealAnimationPlayer.h"
#include "tests/stage/StageFixture.h"

namespace tovrik {

struct Performers : StageFixture {
    StagePerformer* performer = nullptr;
    void Enter() {
        Join("ab");
        BringAtOnce();
        performer = stage->GetPerformer("a");
    }
    // What a walk answers; none while it runs.
    struct Waiting final : Component {
        std::optional<bool> arrived;
        Routine<> Wait(Ref<StagePerformer> who, Ref<Node> target) {
            arrived = target ? co_await who->WalkTo(target) : co_await who->WalkHome();
        }
    };
    Waiting* Walk(Node* target) {
        auto* waiting = scene.scene->AddChild("Waiting")->Add<Waiting>();
        waiting->Start(waiting->Wait(performer, target));
        return waiting;
    }
};

TEST_F(Performers, WalkAtTheirPaceAndTurnAtTheEnd) {
    Enter();
    Node* spot = New("Spot", {-1, 5, -4.8f}, 90);
    const Waiting* walk = Walk(spot);
    EXPECT_TRUE(performer->IsAway());
    Pass(1);
    EXPECT_NEAR(PlaceOf("a").z, -2.4f, 0.1f);
    EXPECT_FALSE(walk->arrived);
    Pass(1.4);
    EXPECT_EQ(walk->arrived, true);
    EXPECT_EQ(PlaceOf("a"), (Vec3{-1, 0, -4.8f}));  // at its own height
    EXPECT_LT(AngleBetween(performer->node->Transform().WorldRotation(), spot->Transform().WorldRotation()), 0.1f);
    EXPECT_FALSE(performer->IsWalking());
    const Waiting* home = Walk(nullptr);
    Pass(3);
    EXPECT_EQ(home->arrived, true);
    EXPECT_FALSE(performer->IsAway());
    EXPECT_NEAR(PlaceOf("a").z, 0, 1e-4f);
}

TEST_F(Performers, ANewWalkEndsTheOneBefore) {
    Enter();
    const Waiting* there = Walk(New("Spot", {-1, 0, -4.8f}));
    Pass(0.5);
    const Waiting* home = Walk(nullptr);
    Pass(3);
    EXPECT_EQ(there->arrived, false);
    EXPECT_EQ(home->arrived, true);
    const Waiting* again = Walk(New("Spot", {-1, 0, -4.8f}));
    Pass(0.5);
    performer->SnapHome();
    Pass(0.1);
    EXPECT_EQ(again->arrived, false);
    EXPECT_NEAR(PlaceOf("a").z, 0, 1e-4f);
}

TEST_F(Performers, WhoeverWaitsForAGoneCharacterGoesOn) {
    Enter();
    const Waiting* walk = Walk(New("Spot", {-1, 0, -4.8f}));
    Pass(0.5);
    stage->Bind(State().Players());
    Pass(0.1);
    EXPECT_EQ(walk->arrived, false);
}

TEST_F(Performers, VaryByRankAndAlwaysAlike) {
    Enter();
    std::set<float> speeds;
    for (int rank = -1; rank < 20; ++rank) {
        performer->ApplyVariation(rank);
        const float speed = performer->GetAnimator()->speed;
        EXPECT_GE(speed, 0.92f);
        EXPECT_LT(speed, 1.08f);
        speeds.insert(speed);
        performer->ApplyVariation(rank);
        EXPECT_EQ(performer->GetAnimator()->speed, speed);
    }
    EXPECT_GT(speeds.size(), 15U);
}

TEST_F(Performers, GoodTakesLightTheAura) {
    Enter();
    performer->SetAura(1);
    const auto isLit = [&] {
        return performer->node->Find<ParticleSystem>(In::Children, WithInactive) &&
               std::ranges::any_of(performer->node->FindAll<ParticleSystem>(In::Children, WithInactive),
                                   [](const ParticleSystem* p) { return p->rateScale > 0.5f; });
    };
    performer->ReportAuraScore(69);
    Pass(1);
    EXPECT_FALSE(isLit());
    performer->ReportAuraScore(70);
    Pass(1);
    EXPECT_TRUE(isLit());
    Pass(5.8);
    EXPECT_FALSE(isLit());
}

TEST_F(Performers, ARevealIsPlayedOnceOrElseAYell) {
    Enter();
    const Animator* animator = performer->GetAnimator();
    performer->Perform();
    Pass(0.1);
    EXPECT_TRUE(animator->IsTriggered());
    performer->SetRevealAnimation(RevealAnimationCatalog::Instance()->IndexOf("reveal_jump"));
    performer->Perform();
    float highest = 0;
    for (int i = 0; i < 60; ++i) {
        Pass(Step);
        highest = std::max(highest, PlaceOf("a").y);
    }
    EXPECT_NEAR(PlaceOf("a").y, 0, 1e-5f);
    EXPECT_EQ(animator->PlayingClip(), nullptr);
    EXPECT_EQ(performer->node->Find<RevealAnimationPlayer>()->Playing(), nullptr);
}

TEST_F(Performers, ALoopingRevealPausesBetweenRounds) {
    Enter();
    const Animator* animator = performer->GetAnimator();
    const RevealAnimationEntry* wave = RevealAnimationCatalog::Instance()->EntryFor("reveal_wave");
    auto* player = RevealAnimationPlayer::Play(performer->node, wave, true, 1);
    const double length = animator->PlayingClip()->length;
    Pass(length + 0.5);
    EXPECT_EQ(animator->PlayingClip(), nullptr);
    EXPECT_EQ(player->Playing(), wave);
    Pass(0.7);
    EXPECT_NE(animator->PlayingClip(), nullptr);
    player->Stop();
    EXPECT_EQ(animator->PlayingClip(), nullptr);
}

// A skin may become known in the middle of somebody's song, and all characters are made anew for it.
TEST_F(Performers, StayAtTheMicrophoneUntilTheyAreHomeForANewSkin) {
    Enter();
    const Ref<StagePerformer> other = stage->GetPerformer("b");
    Walk(New("Spot", {-1, 0, -4.8f}));
    State().FindPlayer("b")->avatarIndex = 3;
    Pass(1);
    EXPECT_TRUE(other && stage->GetPerformer("a")->IsAway());
    stage->GetPerformer("a")->SnapHome();
    Pass(0.1);
    EXPECT_FALSE(other);
}

}  // namespace tovrik
