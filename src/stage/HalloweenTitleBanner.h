// The title of a Halloween night, which jumps onto the screen once when the game begins.
#pragma once

namespace tovrik {

class HalloweenTitleBanner {
public:
    static void Show();
    static void ResetState();

private:
    static inline bool warned = false;
};

}  // namespace tovrik
