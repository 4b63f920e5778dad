#include "tests/pictures/StubbornManager.h"

#include <X11/Xlib.h>

namespace tovrik {

// Wishes are sent here instead of being granted, and nobody reads them.
StubbornManager::StubbornManager() : screen(XOpenDisplay(nullptr)) {
    XSelectInput(screen, DefaultRootWindow(screen), SubstructureRedirectMask);
    XSync(screen, False);
}
StubbornManager::~StubbornManager() { XCloseDisplay(screen); }

}  // namespace tovrik
