#include "engine/interface/Image.h"
#include "engine/interface/Widgets.h"
#include "engine/space/Camera.h"
#include "engine/space/VirtualCamera.h"
#include "tests/engine/space/Fixture.h"

namespace tovrik {

struct Cameras : SpaceTest {
    Camera* camera = New()->Add<Camera>();
    CameraDirector* director = camera->node->Add<CameraDirector>();
    Vec3 Place() const { return camera->node->Transform().WorldPosition(); }

    static VirtualCamera* Add(Vec3 place, int priority = 10) {
        auto* view = New(place)->Add<VirtualCamera>();
        view->priority = priority;
        return view;
    }
};

TEST_F(Cameras, BlendsBeginAtWhatIsSeenAndAreSlowAtBothEnds) {
    Add({0, 0, 0});
    Pass(0.1);
    ExpectNear(Place(), {0, 0, 0});  // the first view needs no way
    VirtualCamera* second = Add({10, 0, 0}, 20);
    second->fieldOfView = 30;
    Pass(0.1);
    EXPECT_NEAR(Place().x, 0.28f, 0.01);  // 3t² - 2t³
    Pass(0.4);
    EXPECT_NEAR(Place().x, 5, 0.01);
    EXPECT_NEAR(camera->fieldOfView, 45, 0.1);

    second->SetEnabled(false);  // interrupted: back from where it is, without a jump
    Pass(0.01);
    EXPECT_NEAR(Place().x, 5, 0.05);
    Pass(1);
    ExpectNear(Place(), {0, 0, 0});
}

TEST_F(Cameras, FollowsAndLooksAtAWeightedGroup) {
    Node *left = New({-1, 0, 5}), *right = New({3, 0, 5});
    auto* group = New()->Add<TargetGroup>();
    group->members = {{left, 1}, {right, 3}};
    VirtualCamera* view = Add({});
    view->follow = group->node;
    view->followOffset = {0, 0, -5};
    view->followSeconds = 0.5f;
    view->lookAt = group->node;
    Pass(0.01);
    ExpectNear(Place(), {2, 0, 0});
    ExpectNear(camera->node->Transform().Forward(), Vec3::Forward);
    left->Transform().SetPosition({7, 0, 5});
    right->Destroy();
    Pass(0.1);
    EXPECT_GT(Place().x, 2.5f);
    EXPECT_LT(Place().x, 6);
    view->ForgetPast();
    Pass(0.01);
    ExpectNear(Place(), {7, 0, 0});
}

TEST_F(Cameras, ScreenPointsAndRaysAgree) {
    director->Destroy();
    camera->node->Transform().SetPosition({1, 2, -3});
    camera->node->Transform().SetRotation(Quaternion::Euler({10, 40, 0}));
    for (Vec2 point : {Vec2{960, 540}, Vec2{0, 0}, Vec2{1900, 200}}) {
        const auto back = camera->OnScreen(camera->RayThrough(point).At(7));
        ASSERT_TRUE(back);
        EXPECT_NEAR(back->x, point.x, 0.1);
        EXPECT_NEAR(back->y, point.y, 0.1);
    }
    ExpectNear(camera->RayThrough({960, 540}).direction, camera->node->Transform().Forward());
    // A tablet shows as much from side to side and down, and more above.
    const Vec3 corner = camera->RayThrough({0, 0}).At(7), right = camera->RayThrough({1920, 0}).At(7);
    theInterface.SetScreen({960, 720});
    EXPECT_NEAR(camera->OnScreen(corner)->x, 0, 0.1);
    EXPECT_NEAR(camera->OnScreen(corner)->y, 0, 0.1);
    EXPECT_NEAR(camera->OnScreen(right)->x, 960, 0.1);
    theInterface.SetScreen({1920, 1080});
    EXPECT_FALSE(camera->OnScreen(Vec3{1, 2, -3} - camera->node->Transform().Forward()));
}

TEST_F(Cameras, PointersReachCanvasesInTheWorldWhichFaceTheCamera) {
    director->Destroy();
    camera->node->Transform().SetPosition({5, 0, 0});
    camera->node->Transform().LookAt({0, 0, 0});
    Canvas* canvas = AddCanvas(world->scene, "Sign", {.metresPerPixel = 0.01f, .facesCamera = true});
    canvas->rect->SetSize({200, 100});
    Image* image = tovrik::Add<Image>(canvas, "Back", {}, {.at = Fill()});
    Pass(0.1);
    ExpectNear(canvas->node->Transform().Forward(), {-1, 0, 0});
    const auto inside = camera->OnScreen({0, 0.4f, 0.9f}), outside = camera->OnScreen({0, 0.6f, 0});
    EXPECT_EQ(theInterface.HitsAt(*inside), std::vector{image->rect});
    EXPECT_TRUE(theInterface.HitsAt(*outside).empty());
}

TEST_F(Cameras, AnOffScreenCameraKeepsItsPictureWhenResized) {
    Camera* portrait = New()->Add<Camera>();
    const Picture first = portrait->ShowOffScreen(256, 128), second = portrait->ShowOffScreen(512, 512);
    EXPECT_EQ(first.texture, second.texture);
    EXPECT_EQ(second.size, (Vec2{512, 512}));
    EXPECT_EQ(Camera::Main(), camera);
    camera->SetEnabled(false);
    EXPECT_EQ(Camera::Main(), nullptr);
}

}  // namespace tovrik
