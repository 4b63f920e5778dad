#include "engine/space/ParticleSystem.h"
#include "engine/space/Rays.h"
#include "engine/space/ScreenCapture.h"
#include "engine/space/ThrownBody.h"
#include "tests/engine/space/Fixture.h"

namespace tovrik {

struct Things : SpaceTest {};

TEST_F(Things, RaysMeetCapsules) {
    const Capsule standing{{0, 0, 0}, {0, 2, 0}, 0.5f}, ball{{0, 0, 0}, {0, 0, 0}, 1};
    struct Case {
        const char* what;
        Ray ray;
        Capsule capsule;
        float distance;  // below 0: past it
    };
    const Case cases[]{{"the side", {{0, 1, -5}}, standing, 4.5f},
                       {"the top, from above", {{0, 5, 0}, {0, -1, 0}}, standing, 2.5f},
                       {"the round end", {{0, 2.4f, -5}}, standing, 4.7f},
                       {"over it", {{0, 2.6f, -5}}, standing, -1},
                       {"beside it", {{0.6f, 1, -5}}, standing, -1},
                       {"behind the start", {{0, 1, 5}}, standing, -1},
                       {"from inside", {{0.1f, 1, 0}}, standing, 0},
                       {"without length it is a ball", {{0, 0, -3}}, ball, 2}};
    for (const Case& c : cases) {
        const auto hit = Hit(c.ray, c.capsule);
        ASSERT_EQ(hit.has_value(), c.distance >= 0) << c.what;
        if (hit) EXPECT_NEAR(*hit, c.distance, 1e-3) << c.what;
    }
}

TEST_F(Things, TheNearestEnabledTargetIsFound) {
    auto* far = New({0, 0, 10})->Add<CapsuleTarget>(Capsule{{}, {0, 1, 0}, 0.5f});
    auto* near = New({0, 0, 5})->Add<CapsuleTarget>(Capsule{{}, {0, 1, 0}, 0.5f});
    near->node->Transform().SetScale(2);
    const auto hit = FindHit({});
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->target, near);
    EXPECT_NEAR(hit->distance, 4, 1e-3);
    near->node->SetActive(false);
    EXPECT_EQ(FindHit({})->target, far);
    EXPECT_FALSE(FindHit({}, 9));
}

TEST_F(Things, AThrownBodyFliesTheSamePathAtAnyFrameRate) {
    for (int steps : {4, 40}) {
        auto* body = New()->Add<ThrownBody>(Vec3{1, 5, 0});
        Pass(1, steps);
        ExpectNear(body->node->Transform().Position(), {1, 5 - 9.81f / 2, 0});
        ExpectNear(body->velocity, {1, 5 - 9.81f, 0});
        body->isFrozen = true;
        Pass(0.2);
        ExpectNear(body->node->Transform().Position(), {1, 5 - 9.81f / 2, 0});
    }
}

TEST_F(Things, ParticlesFinishAfterTheStopAndGoAtOnceWhenCleared) {
    const ParticleSettings settings{.rate = 100, .lifetime = {0.5f, 0.5f}, .speed = {1, 1}, .spread = 0};
    auto* parent = New({0, 7, 0})->Add<ParticleSystem>(settings);
    auto* child = parent->node->AddChild("Child")->Add<ParticleSystem>(settings);
    Pass(0.3, 30);
    EXPECT_NEAR(double(parent->Particles().size()), 30, 1);
    ExpectNear(parent->Particles().front().position, {0, 7, 0.3f}, 0.02f);

    parent->rateScale = 0;
    Pass(0.1, 10);
    EXPECT_NEAR(double(parent->Particles().size()), 30, 1);
    parent->Stop();
    EXPECT_FALSE(child->IsEmitting());
    EXPECT_FALSE(child->Particles().empty());
    EXPECT_TRUE(parent->IsAlive());
    Pass(0.6, 10);
    EXPECT_FALSE(parent->IsAlive());

    child->Play();
    Pass(0.1);
    EXPECT_TRUE(parent->Particles().empty());
    EXPECT_FALSE(child->Particles().empty());
    parent->StopAndClear();
    EXPECT_TRUE(child->Particles().empty());
}

TEST_F(Things, ParticlesStayBehindOrMoveWithTheEmitter) {
    for (bool staysInWorld : {true, false}) {
        auto* system = New()->Add<ParticleSystem>(
            ParticleSettings{.rate = 0, .burst = 1, .lifetime = {9, 9}, .speed = {0, 0}, .staysInWorld = staysInWorld});
        system->node->Transform().SetPosition({3, 0, 0});
        Pass(0.1);
        ASSERT_EQ(system->Particles().size(), 1);
        ExpectNear(system->Particles()[0].position, {0, 0, 0});  // of the world, or seen from the node
        system->Play();
        ExpectNear(system->Particles()[1].position, staysInWorld ? Vec3{3, 0, 0} : Vec3{});
    }
}

TEST_F(Things, ACaptureWithoutADisplayIsAnsweredWithAnEmptyPicture) {
    int answers = 0;
    ScreenCapture::Take([&](const Pixels& picture) { answers += picture.width == 0; });
    Pass(0.1);
    Pass(0.1);
    EXPECT_EQ(answers, 1);
}

}  // namespace tovrik
