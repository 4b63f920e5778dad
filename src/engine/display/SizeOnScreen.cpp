#include "engine/display/SizeOnScreen.h"

#include <SDL_syswm.h>

namespace tovrik {

std::optional<std::pair<int, int>> SizeOnScreen(SDL_Window* window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    XWindowAttributes real;
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11 ||
        !XGetWindowAttributes(info.info.x11.display, info.info.x11.window, &real))
        return {};
    return std::pair{real.width, real.height};
}

}  // namespace tovrik
