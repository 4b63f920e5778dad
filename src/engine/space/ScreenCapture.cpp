#include "engine/space/ScreenCapture.h"

#include <utility>

namespace tovrik {

void ScreenCapture::Take(std::function<void(const Pixels&)> done) { waiting.push_back(std::move(done)); }

void ScreenCapture::Deliver(const Pixels& picture) {
    for (const auto& done : std::exchange(waiting, {})) done(picture);  // asked again from inside: next frame
}

}  // namespace tovrik
