// Tells whether the next picture would be the last one again. A menu at rest then costs no drawing, and little battery.
#pragma once
#include <cstdint>
#include <vector>

#include "engine/interface/Geometry.h"
#include "engine/scene/Ref.h"

namespace tovrik {

class Canvas;

class LastPicture {
public:
    // Remembers what is there to be drawn now, and answers whether it is on the screen already. Never while anything
    // may move by itself: whatever a camera sees, and pictures with a shader of their own.
    bool IsShown(Vec2 window);
    void Forget() { timesDrawn = 0; }  // the window has lost it

private:
    bool IsSameAgain(Vec2 window);
    struct Drawn {
        Ref<const Canvas> canvas;
        std::uint32_t version;
    };
    std::vector<Drawn> canvases;
    Vec2 size;
    Colour background;
    int timesDrawn = 0;
};

}  // namespace tovrik
