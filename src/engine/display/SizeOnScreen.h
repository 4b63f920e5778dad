// How large X really shows a window. SDL tells what it has asked for.
#pragma once
#include <optional>
#include <utility>

struct SDL_Window;

namespace tovrik {

std::optional<std::pair<int, int>> SizeOnScreen(SDL_Window* window);  // none where X doesn't show it

}  // namespace tovrik
