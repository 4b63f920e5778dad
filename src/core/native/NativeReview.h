// The store's own dialog for a review, shown over the game.
#pragma once
#include "engine/device/AppPlatform.h"

namespace tovrik {

struct NativeReview {
    static bool IsSupported() { return AppPlatform::IsMobile; }
    static bool Request();  // true once the system has been asked; it may still decide to show nothing
};

}  // namespace tovrik
