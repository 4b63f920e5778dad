// One frame of everything that runs without a window, in the order the game relies on.
#pragma once
#include <functional>

namespace tovrik {

// Escape's rules, then the world with animation and cameras, then the interface; `draw` sees the finished picture's
// state, before end-of-frame waits and the freeing of what was destroyed.
void RunFrame(double realSeconds, const std::function<void()>& draw = {});

}  // namespace tovrik
