#include "engine/space/Camera.h"

#include <algorithm>
#include <cmath>

#include "engine/interface/Interface.h"
#include "engine/interface/Textures.h"
#include "engine/scene/Transform.h"

namespace tovrik {

Camera* Camera::Main() {
    for (Camera* camera : AllEnabled())
        if (camera->offScreen.size == Vec2{}) return camera;
    return nullptr;
}

Picture Camera::ShowOffScreen(int width, int height) {
    width = std::clamp(width, 1, 4096);
    height = std::clamp(height, 1, 4096);
    const Vec2 size{float(width), float(height)};
    if (offScreen.size == Vec2{}) offScreen = Pictures::View(width, height);
    if (offScreen.size != size) Textures::Resize(offScreen.texture, width, height);
    offScreen.size = size;
    return offScreen;
}

Vec2 Camera::PictureSize() const {
    if (offScreen.size != Vec2{}) return offScreen.size;
    return interface ? interface->Screen() : Interface::reference;
}

Box Camera::View() const {
    constexpr float usual = Interface::reference.x / Interface::reference.y;
    const Vec2 size = PictureSize();
    const float aspect = size.x / size.y, below = std::tan(fieldOfView * DegreesToRadians / 2);
    const float aside = below * (offScreen.size == Vec2{} ? std::max(aspect, usual) : aspect);
    return {{-aside, -below}, {aside, 2 * aside / aspect - below}};
}

Ray Camera::RayThrough(Vec2 point) const {
    const Vec2 screen = PictureSize(), ahead = View().At({point.x / screen.x, point.y / screen.y});
    const tovrik::Transform& place = node->Transform();
    const Vec3 direction{ahead.x, ahead.y, 1};
    return {place.WorldPosition(), (place.WorldRotation() * direction).Normalised()};
}

std::optional<Vec2> Camera::OnScreen(Vec3 point) const {
    const tovrik::Transform& place = node->Transform();
    const Vec3 seen = place.WorldRotation().Inverse() * (point - place.WorldPosition());
    if (seen.z <= 0) return {};
    const Box view = View();
    const float pixelsPerMetre = PictureSize().y / view.Size().y;
    return (Vec2{seen.x, seen.y} * (1 / seen.z) - view.min) * pixelsPerMetre;
}

static std::optional<Vec2> PointOn(const Canvas& canvas, Vec2 at) {
    const Camera* camera = Camera::Main();
    if (!camera) return {};
    const Ray ray = camera->RayThrough(at);
    return canvas.WhereHit(ray.origin, ray.direction);
}

void LinkCanvasesInWorld() {
    const Camera* camera = Camera::Main();
    if (!camera || !interface) return;
    if (!interface->onWorldCanvas) interface->onWorldCanvas = PointOn;
    const Quaternion rotation = camera->node->Transform().WorldRotation();
    for (const Canvas* canvas : interface->Canvases())
        if (Node* place = canvas->PlaceInWorld(); place && canvas->Get().facesCamera)
            place->Transform().SetWorldRotation(rotation);
}

}  // namespace tovrik
