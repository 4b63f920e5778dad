// The player's choice between a full screen and a window.
#pragma once

namespace tovrik {

struct DisplayPreference {
    static constexpr const char* Key = "tovrik.display.fullscreen";
    static bool HasChoice();
    static bool Fullscreen();  // the choice, else how the screen is now
    static void SetFullscreen(bool on);
    static void ApplySaved();  // nothing without a choice

    struct Size {
        int width, height;
        bool operator==(const Size&) const = default;
    };
    // Of a window on a display: 80 % of it, at least 1280 by 720, never larger than the display.
    static Size WindowSizeOn(int displayWidth, int displayHeight);
};

}  // namespace tovrik
