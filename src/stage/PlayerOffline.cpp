#include "stage/PlayerOffline.h"

#include <algorithm>
#include <utility>

#include "engine/scene/Node.h"
#include "engine/scene/Tween.h"
#include "engine/space/MeshRenderer.h"

namespace tovrik {

Colour PlayerOffline::Fade(Colour colour) const {
    const float grey = 0.3f * colour.r + 0.59f * colour.g + 0.11f * colour.b;
    const float kept = std::clamp(remainingColor, 0.0f, 1.0f);
    const auto fade = [&](float own) { return Blend(Blend(grey, own, kept), 0, darkening); };
    return {fade(colour.r), fade(colour.g), fade(colour.b), Blend(colour.a, 1, darkening)};
}

void PlayerOffline::Apply() {
    if (std::exchange(isApplied, true)) return;
    for (MeshRenderer* renderer : FindAll<MeshRenderer>(In::Children, WithInactive))
        for (std::size_t place = 0; place < renderer->MaterialCount(); ++place) {
            if (renderer->CurrentMaterial(place).isTransparent) continue;  // its shade on the floor
            renderer->Override(place, "Colour", Fade(renderer->Values(place).Get("Colour", Colour{})));
            // Bodies are painted by their vertices, which the colour above only multiplies.
            renderer->Override(place, "Grey", 1 - remainingColor);
        }
}

}  // namespace tovrik
