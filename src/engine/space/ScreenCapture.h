// Copies of what is on the screen, the interface included.
#pragma once
#include <vector>

#include "engine/base/Pixels.h"
#include "engine/scene/Callback.h"

namespace tovrik {

class ScreenCapture {
public:
    // Answered at the end of the frame in which it is asked, after everything was drawn. Without a display the picture
    // has no size.
    static void Take(Callback<void(const Pixels&)> done);

    // For the display: whether to read the screen, and what it read.
    static bool IsWanted() { return !waiting.empty(); }
    static void Deliver(const Pixels& picture);

private:
    static inline std::vector<Callback<void(const Pixels&)>> waiting;
};

}  // namespace tovrik
