// Sixty pictures a second: more would only cost battery.
#pragma once

namespace tovrik {

struct FrameRateCap {
    static constexpr int TargetFrameRate = 60;
    static void Apply();
};

}  // namespace tovrik
