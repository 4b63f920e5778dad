#include "stage/PlayerHighlight.h"

#include "engine/base/Log.h"
#include "engine/scene/Transform.h"
#include "engine/space/MeshRenderer.h"

namespace tovrik {

void PlayerHighlight::Created() {
    idleScale = node->Transform().Scale();
    for (MeshRenderer* renderer : FindAll<MeshRenderer>(In::Children, WithInactive)) {
        if (renderer->MaterialCount() == 0 || !renderer->CurrentMaterial().HasPass(OutlinePassName)) continue;
        const MaterialLevels values = renderer->Values();
        const Colour none{0, 0, 0, 0}, colour = values.Get("OutlineColour", none);
        outlines.push_back({renderer, values.Get("OutlineWidth", 1.0f), colour});
    }
    if (outlines.empty())
        Log::Warning("[Stage] Aucun materiau de '" + node->name +
                     "' ne sait dessiner de contour. Le ciblage ne le surlignera pas. Passer les materiaux du corps "
                     "sur un shader toon a contour, a la main et pas en masse : les visages sont sur un autre shader, "
                     "qu'un tel changement effacerait.");
}

void PlayerHighlight::Destroyed() {
    if (scaling) scaling->Kill();
}

void PlayerHighlight::SetHighlighted(bool on) {
    if (std::exchange(isHighlighted, on) == on) return;
    for (const IdleOutline& idle : outlines) {
        if (!idle.renderer) continue;
        const float bright = idle.width > 0 ? idle.width * widthFactor : widthWhenOff;
        idle.renderer->Override("OutlineWidth", on ? bright : idle.width);
        idle.renderer->Override("OutlineColour", on ? highlightColor : idle.colour);
    }
    if (scaling) scaling->Kill();
    if (highlightScale > 1)
        scaling = ScaleTo(node, on ? idleScale * highlightScale : idleScale,
                          {.seconds = scaleSeconds, .ease = on ? Ease::OutBack : Ease::OutQuad});
}

}  // namespace tovrik
