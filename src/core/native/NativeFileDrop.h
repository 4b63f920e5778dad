// Files dropped on the game's window, on Windows. The window's thread queues them; the game takes them when it likes.
#pragma once
#include <vector>

#include "engine/base/Files.h"
#include "engine/interface/Geometry.h"

namespace tovrik {

class NativeFileDrop {
public:
    struct Dropped {
        std::vector<Path> paths;  // at least one, in the system's order
        Vec2 screenPoint{};       // in pixels from the lower left corner
        bool hasPoint = false;
    };

    static bool IsSupported();
    static bool IsActive();
    static void Enable();   // also ends by itself when the application quits
    static void Disable();  // forgets what waits

    static bool TryDequeue(Dropped& dropped);  // the oldest; false when there is none

    // From any thread.
    static void Push(std::vector<Path> paths, Vec2 screenPoint);
    static void Push(std::vector<Path> paths);
};

}  // namespace tovrik
