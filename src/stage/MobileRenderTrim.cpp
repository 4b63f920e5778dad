#include "stage/MobileRenderTrim.h"

#include "engine/device/AppPlatform.h"
#include "engine/space/MeshRenderer.h"

namespace tovrik {

void MobileRenderTrim::Created() {
    if (!AppPlatform::IsMobile) return;
    for (const Ref<Component>& light : settings.lightsOff)
        if (light) light->SetEnabled(false);
    for (const Ref<MeshRenderer>& renderer : settings.shadowsOff)
        if (renderer) renderer->castsShadow = false;
    for (const Ref<MeshRenderer>& renderer : settings.outlineOff) {
        if (!renderer) continue;
        for (std::size_t place = 0; place < renderer->MaterialCount(); ++place) {
            Material& copy = renderer->OwnMaterial(place);
            copy.name += " (mobile)";
            copy.SetPassEnabled(OutlinePass, false);
        }
    }
}

}  // namespace tovrik
