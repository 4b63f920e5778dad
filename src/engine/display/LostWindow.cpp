#include "engine/display/LostWindow.h"

#include <X11/Xlib.h>
#include <atomic>
#include <string>

#include "engine/base/Log.h"

namespace tovrik {

namespace {

std::atomic<bool> isLost = false;

int Handle(::Display* display, XErrorEvent* error) {
    if (isLost) return 0;
    if (error->error_code == BadWindow || error->error_code == BadDrawable) {
        isLost = true;
        Log::Error("[Display] The window is gone; the game goes on unseen");
        return 0;
    }
    char text[128] = "";
    XGetErrorText(display, error->error_code, text, sizeof text);
    Log::Warning(std::string("[Display] X refused something: ") + text);
    return 0;
}

}  // namespace

void ExpectWindow() { isLost = false; }
void SurviveLostWindow() { XSetErrorHandler(Handle); }

bool IsWindowLost() { return isLost; }

}  // namespace tovrik
