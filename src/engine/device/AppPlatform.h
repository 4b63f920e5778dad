// Which build this is, where phone and desktop behave differently. This Linux build is the phone build with stand-ins
// for what only a phone has; tests may turn the switches.
#pragma once

namespace tovrik {

struct AppPlatform {
    static inline bool IsMobile = true;
    static inline bool IsApple = false;
    static inline bool IsWindows = false;
    static inline bool IsDevelopment = false;  // a build for its makers: never in a released game

    static void Reset() {
        IsMobile = true;
        IsApple = IsWindows = IsDevelopment = false;
    }
};

}  // namespace tovrik
