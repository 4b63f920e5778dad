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

// Half the picture's height, one metre before the camera.
static float HalfHeight(float fieldOfView) { return std::tan(fieldOfView * DegreesToRadians / 2); }

Ray Camera::RayThrough(Vec2 point) const {
    const Vec2 screen = PictureSize(), fromCentre = point - screen * 0.5f;
    const float perPixel = HalfHeight(fieldOfView) * 2 / screen.y;
    const tovrik::Transform& place = node->Transform();
    const Vec3 direction{fromCentre.x * perPixel, fromCentre.y * perPixel, 1};
    return {place.WorldPosition(), (place.WorldRotation() * direction).Normalised()};
}

std::optional<Vec2> Camera::OnScreen(Vec3 point) const {
    const tovrik::Transform& place = node->Transform();
    const Vec3 seen = place.WorldRotation().Inverse() * (point - place.WorldPosition());
    if (seen.z <= 0) return {};
    const Vec2 screen = PictureSize();
    const float pixelsPerMetre = screen.y / (HalfHeight(fieldOfView) * 2 * seen.z);
    return screen * 0.5f + Vec2{seen.x, seen.y} * pixelsPerMetre;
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
