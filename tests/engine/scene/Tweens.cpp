#include "engine/scene/Transform.h"
#include "engine/scene/Tween.h"
#include "tests/engine/scene/Fixture.h"

namespace tovrik {
namespace {

struct TweenTest : SceneTest {
    Node* owner = New("owner");
    float value = -1;
    auto Into(float& target) {
        return [&target](float v) { target = v; };
    }
    void Say(const char* what) { trace += what; }
};

TEST_F(TweenTest, EasingsFollowTheStandardEquations) {
    struct Case {
        Ease ease;
        float quarter, half, threeQuarters;
    };
    for (const Case& c : {Case{Ease::Linear, 0.25f, 0.5f, 0.75f},
                          {Ease::InQuad, 0.0625f, 0.25f, 0.5625f},
                          {Ease::OutQuad, 0.4375f, 0.75f, 0.9375f},
                          {Ease::InOutQuad, 0.125f, 0.5f, 0.875f},
                          {Ease::OutCubic, 0.578125f, 0.875f, 0.984375f},
                          {Ease::InOutCubic, 0.0625f, 0.5f, 0.9375f},
                          {Ease::OutQuart, 0.683594f, 0.9375f, 0.996094f},
                          {Ease::InOutSine, 0.146447f, 0.5f, 0.853553f},
                          {Ease::InBack, -0.064137f, -0.087698f, 0.182590f},
                          {Ease::OutBack, 0.817410f, 1.087698f, 1.064137f},
                          {Ease::InOutBack, -0.099682f, 0.5f, 1.099682f},
                          {Ease::Smooth, 0.15625f, 0.5f, 0.84375f}}) {
        int number = static_cast<int>(c.ease);
        EXPECT_EQ(Eased(c.ease, -1), 0) << number;
        EXPECT_NEAR(Eased(c.ease, 0.25f), c.quarter, 1e-5) << number;
        EXPECT_NEAR(Eased(c.ease, 0.5f), c.half, 1e-5) << number;
        EXPECT_NEAR(Eased(c.ease, 0.75f), c.threeQuarters, 1e-5) << number;
        EXPECT_EQ(Eased(c.ease, 2), 1) << number;
    }
}

TEST_F(TweenTest, AValueRunsOnItsClockAndEndsWithItsSecond) {
    float real = -1;
    w.timeScale = 0.5;
    auto tween = TweenValue(owner, 10.0f, 20.0f, {.seconds = 1, .ease = Ease::Linear, .delay = 0.5}, Into(value));
    TweenValue(owner, 0.0f, 1.0f, {.seconds = 1, .realTime = true, .done = [this] { Say("done "); }}, Into(real));
    Ticks(59);
    EXPECT_EQ(value, -1) << "nothing happens during the delay";
    EXPECT_LT(real, 1);
    EXPECT_EQ(trace, "");
    Tick();
    EXPECT_EQ(real, 1);
    EXPECT_EQ(trace, "done ");
    Ticks(60);
    EXPECT_NEAR(value, 15, 0.01);
    EXPECT_TRUE(tween);
    Ticks(60);
    EXPECT_EQ(value, 20);
    EXPECT_FALSE(tween);
}

TEST_F(TweenTest, KillingLeavesCompletingJumps) {
    auto killed = TweenValue(owner, 0.0f, 1.0f, {.seconds = 1, .ease = Ease::Linear, .done = [this] { Say("never "); }},
                             Into(value));
    Ticks(30);
    killed->Kill();
    EXPECT_FALSE(killed);
    Ticks(60);
    EXPECT_NEAR(value, 0.5, 0.01);

    auto completed = TweenValue(owner, 0.0f, 1.0f, {.delay = 5, .done = [this] { Say("done "); }}, Into(value));
    completed->Complete();
    EXPECT_EQ(value, 1);
    EXPECT_FALSE(completed);
    EXPECT_EQ(TakeTrace(), "done ");

    auto orphan = TweenValue(owner, 5.0f, 6.0f, {.done = [this] { Say("never "); }}, Into(value));
    owner->Destroy();
    Ticks(60);
    EXPECT_EQ(value, 1) << "it died with its owner";
    EXPECT_FALSE(orphan);
    EXPECT_EQ(trace, "");
}

TEST_F(TweenTest, Loops) {
    struct Case {
        Loop loop;
        int loops;
        float afterHalf, afterOneAndAHalf, afterFive;
    };
    for (const Case& c : {Case{Loop::Restart, 2, 0.5f, 0.5f, 1},
                          {Loop::Yoyo, 2, 0.5f, 0.5f, 0},
                          {Loop::Yoyo, 3, 0.5f, 0.5f, 1},
                          {Loop::Incremental, 2, 0.5f, 1.5f, 2},
                          {Loop::Incremental, Endless, 0.5f, 1.5f, 5}}) {
        auto tween = TweenValue(owner, 0.0f, 1.0f,
                                {.seconds = 1, .ease = Ease::Linear, .loops = c.loops, .loop = c.loop}, Into(value));
        Ticks(30);
        EXPECT_NEAR(value, c.afterHalf, 0.01);
        Ticks(60);
        EXPECT_NEAR(value, c.afterOneAndAHalf, 0.01);
        Ticks(210);
        EXPECT_NEAR(value, c.afterFive, 0.01);
        EXPECT_EQ(bool(tween), c.loops == Endless);
        if (tween) tween->Kill();
    }
}

TEST_F(TweenTest, AnEndlessOneIsCompletedToTheEndOfItsLoop) {
    for (auto [loop, end] : {std::pair{Loop::Restart, 1.0f}, {Loop::Yoyo, 0.0f}, {Loop::Incremental, 2.0f}}) {
        auto tween = TweenValue(owner, 0.0f, 1.0f, {.seconds = 1, .loops = Endless, .loop = loop}, Into(value));
        Ticks(90);
        tween->Complete();
        EXPECT_EQ(value, end);
        EXPECT_FALSE(tween);
    }
}

TEST_F(TweenTest, CompletingOneWhoseNodeWasFreedDoesNothing) {
    Node* node = New();
    auto tween = ScaleTo(node, 2, {.done = [this] { Say("never "); }});
    node->Destroy();
    w.EndFrame();
    tween->Complete();
    EXPECT_FALSE(tween);
    EXPECT_EQ(trace, "");
}

TEST_F(TweenTest, PlacesInSpace) {
    auto& place = owner->Transform();
    ScaleTo(owner, 2, {.seconds = 1, .delay = 0.5});
    place.SetScale(4);  // what it has when the delay is over counts
    MoveTo(owner, {0, 3, 0}, {.seconds = 1});
    TurnTo(owner, Quaternion::About(Vec3::Up, 90), {.seconds = 1});
    Ticks(31);
    EXPECT_GT(place.Scale().x, 3.5f);
    Ticks(60);
    EXPECT_EQ(place.Scale(), (Vec3{2, 2, 2}));
    EXPECT_EQ(place.Position(), (Vec3{0, 3, 0}));
    EXPECT_NEAR(place.Forward().x, 1, 1e-4);

    place.SetRotation({});
    TurnBy(owner, Vec3::Up, 360, {.seconds = 1, .ease = Ease::Linear, .loops = Endless, .loop = Loop::Incremental});
    Ticks(10 * 60 * 60 + 15);  // ten minutes and a quarter of a turn
    EXPECT_NEAR(place.Forward().x, 1, 1e-3);
}

TEST_F(TweenTest, PunchAndShakeSwingAndComeBack) {
    auto& place = owner->Transform();
    place.SetScale(2);
    PunchScale(owner, {0.5f, 0.5f, 0}, {.seconds = 0.28});
    float most = 0, least = 9;
    for (int i = 0; i < 17; ++i) {
        Tick();
        most = std::max(most, place.Scale().x);
        least = std::min(least, place.Scale().x);
    }
    EXPECT_GT(most, 2.45f);
    EXPECT_LT(least, 1.9f);
    EXPECT_EQ(place.Scale(), (Vec3{2, 2, 2}));

    float sum = 0;
    for (std::uint32_t seed = 1; seed <= 20; ++seed) {
        float farthest = 0;
        ShakeOffset last;
        for (float t = 0; t <= 1; t += 0.001f) {
            ShakeOffset o = ShakeAt(t, 0.55, 30, 90, seed);
            EXPECT_LT(std::hypot(o.x - last.x, o.y - last.y), 0.1f) << "no jumps";
            last = o;
            farthest = std::max(farthest, std::hypot(o.x, o.y));
        }
        EXPECT_NEAR(farthest, 1, 0.01);
        EXPECT_LT(std::hypot(last.x, last.y), 0.1f);
        sum += ShakeAt(0.5f, 0.55, 30, 90, seed).x;
    }
    EXPECT_LT(std::abs(sum), 15) << "each seed is another shake";
}

TEST_F(TweenTest, SequencesJoinThem) {
    float a = 0, b = 0, c = 0;
    TweenSettings second{.seconds = 1, .ease = Ease::Linear};
    Ref<Tween> whole = Sequence(owner, {.done = [this] { Say("done"); }})
                           .Append(TweenValue(owner, 0.0f, 1.0f, second, Into(a)))
                           .Join(TweenValue(owner, 0.0f, 1.0f, second, Into(b)))
                           .Call([this] { Say("between "); })
                           .Wait(1)
                           .Append(TweenValue(owner, 1.0f, 3.0f, second, Into(a)))
                           .Insert(0.5, TweenValue(owner, 0.0f, 1.0f, second, Into(c)));
    Ticks(30);
    EXPECT_NEAR(a, 0.5, 0.01);
    EXPECT_NEAR(b, 0.5, 0.01);
    EXPECT_NEAR(c, 0, 0.01);
    Ticks(30);
    EXPECT_EQ(a, 1);
    EXPECT_NEAR(c, 0.5, 0.01);
    EXPECT_EQ(trace, "between ");
    Ticks(59);
    EXPECT_EQ(a, 1);
    Ticks(31);
    EXPECT_NEAR(a, 2, 0.01);
    a = b = 7;
    whole->Complete();
    EXPECT_EQ(a, 3);
    EXPECT_EQ(b, 7) << "what had ended is left alone";
    EXPECT_EQ(trace, "between done");
    EXPECT_FALSE(whole);
}

TEST_F(TweenTest, SequencesLoop) {
    float a = 0;
    TweenSettings second{.seconds = 1, .ease = Ease::Linear};
    Ref<Tween> whole = Sequence(owner, {.loops = Endless, .loop = Loop::Yoyo})
                           .Append(TweenValue(owner, 0.0f, 1.0f, second, Into(a)))
                           .Append(TweenValue(owner, 1.0f, 5.0f, second, Into(a)))
                           .Call([this] { Say("top "); });
    Ticks(150);
    EXPECT_NEAR(a, 3, 0.05);
    Ticks(60);
    EXPECT_NEAR(a, 0.5, 0.05);
    Ticks(60);
    EXPECT_NEAR(a, 0.5, 0.05);
    EXPECT_EQ(trace, "top ");
    whole->Kill();

    int calls = 0;
    Sequence(owner, {.loops = 3}).Wait(0.1).Call([&] { ++calls; });
    Tick(0.25);
    EXPECT_EQ(calls, 2) << "a long frame skips none";
    Tick(0.25);
    EXPECT_EQ(calls, 3);
}

TEST_F(TweenTest, AFailureOrAnEndFromWithinHarmsNoOther) {
    TweenValue(owner, 0.0f, 1.0f, {}, [](float) { throw std::runtime_error("oops"); });
    Ref<Tween> self;
    self = TweenValue(owner, 0.0f, 1.0f, {.done = [this] { Say("never "); }}, [&](float) { self->Kill(); });
    Sequence(owner).Call([this] { owner->Destroy(); }).Call([this] { Say("last "); });
    Node* other = New();
    TweenValue(other, 0.0f, 1.0f, {}, Into(value));
    Ticks(30);
    EXPECT_EQ(value, 1);
    EXPECT_TRUE(log.Has("tween: oops"));
    EXPECT_EQ(Errors(), 1);
    EXPECT_EQ(trace, "last ");
}

}  // namespace
}  // namespace tovrik
