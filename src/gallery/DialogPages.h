// Pages of what speaks to the player above all screens: the dialog in its forms.
#pragma once
#include <vector>

#include "gallery/Pages.h"

namespace tovrik {

std::vector<GalleryPage> DialogPages();

}  // namespace tovrik
