#include "engine/space/Lights.h"
#include "engine/space/VirtualCamera.h"
#include "stage/LightGarland.h"
#include "stage/StageCameraDirector.h"
#include "stage/StageChoreographer.h"
#include "stage/StageLighting.h"
#include "stage/StageRibbon.h"
#include "tests/stage/StageFixture.h"

namespace tovrik {

struct Directing : StageFixture {
    Node* spot = New("Spot", {0, 0, -4.8f}, 180);
    StageChoreographer* choreographer = nullptr;
    std::vector<std::string> told;

    void Enter() {
        Join("ab");
        BringAtOnce();
        choreographer =
            scene.scene->AddChild("C")->Add<StageChoreographer>(StageChoreographerSettings{.micSpot = spot});
        subscriptions.push_back(choreographer->PerformerAtMic.On(
            [this](const TovrikPlayerRef& player, const auto&) { told.push_back("at " + player->id); }));
        subscriptions.push_back(choreographer->PerformerLeaving.On(
            [this](const TovrikPlayerRef& player) { told.push_back("leaves " + player->id); }));
    }
    // Stands in for the round engine's routines.
    struct Caller final : Component {
        bool isDone = false;
        Routine<> Enter(TovrikPlayerRef player) {
            co_await world->Find<RoundController>()->Choreography()->EnterStage(player);
            isDone = true;
        }
        Routine<> Exit(TovrikPlayerRef player) {
            co_await world->Find<RoundController>()->Choreography()->ExitStage(player);
            isDone = true;
        }
    };
    Caller* Call(const char* id, bool isEntering) {
        auto* caller = scene.scene->AddChild("Caller")->Add<Caller>();
        const TovrikPlayerRef player = State().FindPlayer(id);
        caller->Start(isEntering ? caller->Enter(player) : caller->Exit(player));
        return caller;
    }
    void Show(RoundPhase phase) const {
        State().SetPhase(phase);
        round->PhaseChanged.Raise(phase);
    }
};

TEST_F(Directing, APerformerGoesToTheMicrophoneAndHomeAgain) {
    Enter();
    const Caller* enter = Call("a", true);
    Pass(3);
    EXPECT_TRUE(enter->isDone);
    EXPECT_NEAR(PlaceOf("a").z, -4.8f, 1e-4f);
    const Caller* exit = Call("a", false);
    Pass(4);
    EXPECT_TRUE(exit->isDone);
    EXPECT_NEAR(PlaceOf("a").z, 0, 1e-4f);
    EXPECT_TRUE(Call("a", false)->isDone);  // nobody is there any more
    EXPECT_EQ(told, (std::vector<std::string>{"at a", "leaves a"}));
}

TEST_F(Directing, CalledHomeOnTheWayNobodyPerforms) {
    Enter();
    const Caller* enter = Call("a", true);
    Pass(0.5);
    const Caller* exit = Call("a", false);
    Pass(3);
    EXPECT_TRUE(enter->isDone);
    EXPECT_TRUE(exit->isDone);
    EXPECT_EQ(told, (std::vector<std::string>{"leaves a"}));
    EXPECT_NEAR(PlaceOf("a").z, 0, 1e-4f);
}

// A phone that slept has the host's next turn to catch up with.
TEST_F(Directing, WhoeverIsCutOnTheWayToTheMicrophoneDoesntWalkOnTheSpot) {
    Enter();
    Caller* caller = Call("a", true);
    Pass(1);
    caller->node->Destroy();
    Pass(Step);
    const float reached = PlaceOf("a").z;
    Call("a", false);
    Pass(0.2);
    EXPECT_GT(PlaceOf("a").z, reached + 0.3f);
}

TEST_F(Directing, ACastMadeAnewHoldsNobodyUp) {
    Enter();
    const Caller* enter = Call("a", true);
    Pass(0.5);
    stage->Bind(State().Players());
    Pass(0.1);
    EXPECT_TRUE(enter->isDone);
    EXPECT_EQ(choreographer->Current(), nullptr);
    EXPECT_TRUE(Call("a", false)->isDone);
}

TEST_F(Directing, WhateverIsCutTheNextPhaseBringsEverybodyHome) {
    Enter();
    for (const bool isLeaving : {false, true}) {
        Call("a", true);
        Pass(3);
        Caller* caller = isLeaving ? Call("a", false) : nullptr;
        Pass(0.8);
        if (caller) caller->node->Destroy();
        Show(RoundPhase::Playback);
        EXPECT_LT(PlaceOf("a").z, -1);
        Show(RoundPhase::RoundResults);
        EXPECT_NEAR(PlaceOf("a").z, 0, 1e-4f);
    }
    choreographer->SetEnabled(false);
    EXPECT_EQ(round->Choreography(), nullptr);
    choreographer->SetEnabled(true);
    EXPECT_EQ(round->Choreography(), choreographer);
}

TEST_F(Directing, WhoeverIsCutOnTheWayHomeGoesOnAlone) {
    Enter();
    Call("a", true);
    Pass(3);
    Caller* caller = Call("a", false);
    Pass(0.8);
    caller->node->Destroy();
    Call("b", true);  // no new phase has brought "a" home
    Pass(4);
    EXPECT_NEAR(PlaceOf("a").z, 0, 1e-4f);
    EXPECT_NEAR(PlaceOf("b").z, -4.8f, 1e-4f);
}

TEST_F(Directing, WhoeverIsCalledHomeAgainIsThereAtTheEnd) {
    Enter();
    Call("a", true);
    Pass(3);
    Caller* caller = Call("a", false);
    Pass(0.8);
    caller->StopAll();
    caller = Call("a", false);
    ASSERT_TRUE(PassUntil([&] { return caller->isDone; }));
    EXPECT_NEAR(PlaceOf("a").z, 0, 1e-4f);
}

TEST_F(Directing, CamerasGoNearOnceATakeSoundsAndOnlyOnce) {
    Enter();
    const auto addView = [&](float fieldOfView) {
        auto* view = scene.scene->AddChild("View")->Add<VirtualCamera>();
        view->fieldOfView = fieldOfView;
        return view;
    };
    VirtualCamera *global = addView(27), *first = addView(30), *second = addView(30);
    auto* cameras = scene.scene->AddChild("Cameras")->Add<StageCameraDirector>(
        StageCameraSettings{.globalCamera = global, .closeUpCameras = {first, second}});
    Pass(Step);
    round->RecordTurnStarted.Raise(State().FindPlayer("a"));
    EXPECT_FALSE(cameras->IsWideShot());
    EXPECT_EQ(first->priority, StageCameraDirector::CloseUpPriority);
    cameras->ShowPlayer("a");
    EXPECT_EQ(second->priority, StageCameraDirector::CloseUpPriority);
    EXPECT_EQ(first->priority, StageCameraDirector::IdlePriority);
    stage->Bind(State().Players());  // the character in the picture is another one now
    Pass(Step);
    EXPECT_EQ(second->follow.Get(), stage->GetCloseUpTarget("a"));
    cameras->ShowPlayer("nobody");
    EXPECT_TRUE(cameras->IsWideShot());

    cameras->ZoomTo(20, 0.2f);
    Pass(0.3);
    EXPECT_NEAR(global->fieldOfView, 20, 1e-3f);
    choreographer->PerformerLeaving.Raise(State().FindPlayer("a"));
    Pass(1);
    EXPECT_NEAR(global->fieldOfView, 27, 1e-3f);
}

TEST_F(Directing, TheRollCallShowsEveryPlayerAndCanBeCut) {
    Enter();
    auto* view = scene.scene->AddChild("View")->Add<VirtualCamera>();
    auto* cameras = scene.scene->AddChild("Cameras")->Add<StageCameraDirector>(StageCameraSettings{
        .globalCamera = view, .closeUpCameras = {scene.scene->AddChild("V")->Add<VirtualCamera>()}});
    Pass(Step);
    Show(RoundPhase::Intro);
    Pass(1.2);  // it waits that long for what it knows of their wins
    EXPECT_EQ(cameras->FocusedPlayerId(), "a");
    Pass(3);
    EXPECT_EQ(cameras->FocusedPlayerId(), "b");
    Show(RoundPhase::Announce);
    EXPECT_TRUE(cameras->IsWideShot());
    Pass(3);
    EXPECT_TRUE(cameras->IsWideShot());
}

TEST_F(Directing, LightIsDimmedForATakeAndComesBack) {
    Enter();
    auto* light = scene.scene->AddChild("Sun")->Add<DirectionalLight>();
    light->intensity = 0.9f;
    auto* lighting = scene.scene->AddChild("Lighting")->Add<StageLighting>();
    Show(RoundPhase::Announce);
    Pass(1);
    EXPECT_EQ(light->intensity, 0.9f);
    const TovrikPlayerRef player = State().FindPlayer("a");
    round->PlaybackStarted.Raise(player, nullptr);
    Pass(0.8);
    EXPECT_EQ(light->intensity, 0.1f);
    EXPECT_EQ(lighting->Darkness(), 1);
    round->Scored.Raise(player, nullptr, {});
    Pass(0.4);
    EXPECT_GT(light->intensity, 0.3f);
    lighting->SetEnabled(false);
    EXPECT_EQ(light->intensity, 0.9f);
}

TEST(LightGarland, PatternsLightTheRightBulbs) {
    using enum GarlandPattern;
    const struct {
        GarlandPattern pattern;
        int count;
        float t;
        std::vector<int> lit;
    } cases[] = {{Steady, 3, 9.9f, {0, 1, 2}}, {AllTogether, 2, 0.4f, {0, 1}}, {AllTogether, 2, 0.6f, {}},
                 {Chase, 5, 4.5f, {4}},        {Chase, 5, 5.1f, {0}},          {PingPong, 4, 3.5f, {3}},
                 {PingPong, 4, 4.5f, {2}},     {PingPong, 1, 7.5f, {0}},       {Alternate, 5, 0.5f, {0, 2, 4}},
                 {Alternate, 5, 1.5f, {1, 3}}, {Wave, 2, 0.25f, {0}}};
    for (const auto& [pattern, count, t, lit] : cases) {
        std::vector<int> found;
        for (int i = 0; i < count; ++i)
            if (LightGarland::ValueOf(pattern, i, count, t, 0.25f) > 0.9f) found.push_back(i);
        EXPECT_EQ(found, lit) << int(pattern) << " at " << t;
    }
}

TEST_F(Directing, ARibbonUnrollsBetweenTeamsOnly) {
    Node *red = New("Red", {}), *roll = New("Roll", {});
    red->Transform().SetScale({1, 1, 8});
    auto* ribbon = scene.scene->AddChild("Ribbon")->Add<StageRibbon>(StageRibbonSettings{.red = red, .rollHead = roll});
    EXPECT_FALSE(red->IsActive());
    ribbon->Show(false);
    EXPECT_FALSE(red->IsActive());
    ribbon->Show(true);
    Pass(0.35 + 0.45);
    EXPECT_NEAR(red->Transform().Scale().z, 4, 0.5f);
    Pass(1);
    EXPECT_NEAR(red->Transform().Scale().z, 8, 1e-4f);
    EXPECT_NEAR(roll->Transform().Position().z, 8, 1e-4f);
}

}  // namespace tovrik
