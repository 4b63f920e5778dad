// The store's own dialog for a review, shown over the game.
#pragma once

namespace tovrik {

struct NativeReview {
    static bool IsSupported() { return true; }
    static bool Request();  // true once the system has been asked; it may still decide to show nothing
};

}  // namespace tovrik
