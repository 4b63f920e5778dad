// Pages of the pieces that the screen of a game consists of, in all their states.
#pragma once
#include <vector>

#include "gallery/Pages.h"

namespace tovrik {

std::vector<GalleryPage> GameWidgetPages();

}  // namespace tovrik
