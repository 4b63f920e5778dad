// Copies of what is on the screen, the interface included.
#pragma once
#include <functional>
#include <vector>

#include "engine/base/Pixels.h"

namespace tovrik {

class ScreenCapture {
public:
    // Answered at the end of the frame in which it is asked, after everything was drawn. Without a display the picture
    // has no size.
    static void Take(std::function<void(const Pixels&)> done);

    // For the display: whether to read the screen, and what it read.
    static bool IsWanted() { return !waiting.empty(); }
    static void Deliver(const Pixels& picture);

private:
    static inline std::vector<std::function<void(const Pixels&)>> waiting;
};

}  // namespace tovrik
