// Phones draw the 3D picture at a lower scale everywhere but on the results, which players look at closely.
#pragma once

namespace tovrik {

struct MobileRenderScale {
    static constexpr float FullScale = 1;
    static void Install();
};

}  // namespace tovrik
