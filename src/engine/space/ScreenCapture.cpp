#include "engine/space/ScreenCapture.h"

#include <utility>

namespace tovrik {

void ScreenCapture::Take(Callback<void(const Pixels&)> done) { waiting.push_back(std::move(done)); }

void ScreenCapture::Deliver(const Pixels& picture) {
    for (const auto& done : std::exchange(waiting, {}))  // asked again from inside: next frame
        done(picture);
}

}  // namespace tovrik
