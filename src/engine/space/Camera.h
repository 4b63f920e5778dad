// Camera: looks along its node's +Z. The first enabled one without a picture of its own shows the
// world on the screen.
#pragma once
#include <cstdint>
#include <optional>

#include "engine/interface/Pictures.h"
#include "engine/space/Listed.h"
#include "engine/space/Rays.h"

namespace tovrik {

constexpr std::uint32_t AllLayers = 0xFFFFFFFF;

class Camera final : public Listed<Camera> {
public:
    float fieldOfView = 60;                // degrees from the picture's bottom to its top
    float nearest = 0.1f, farthest = 200;  // metres: what lies between is seen
    std::uint32_t layers = AllLayers;      // one bit each, see Layers.h

    static Camera* Main();

    // From now on it draws into a picture of its own, for images of the interface to show: transparent where nothing
    // is, anew every frame while the camera is enabled. Asked again it changes the size and stays the same picture.
    Picture ShowOffScreen(int width, int height);
    const Picture& OffScreen() const { return offScreen; }  // without a size: on the screen

    // Pixels of the screen or of its own picture, from the lower left.
    Ray RayThrough(Vec2 screenPoint) const;
    std::optional<Vec2> OnScreen(Vec3 worldPoint) const;  // none: behind the camera
    Vec2 PictureSize() const;
    // What it sees one metre ahead, about the middle. Scenes are made for the interface's reference: a screen less wide
    // than that shows as much from side to side, and more above.
    Box View() const;

private:
    Picture offScreen;
};

// Once a frame: canvases in the world that ask for it turn as the main camera is turned, and pointers reach them all.
void LinkCanvasesInWorld();

}  // namespace tovrik
