// On phones it leaves out what costs much and shows little there: some lights, shadows and outlines of the decor.
#pragma once
#include <memory>
#include <vector>

#include "engine/scene/Component.h"

namespace tovrik {

class MeshRenderer;

struct MobileRenderTrimSettings {
    std::vector<Ref<Component>> lightsOff{};
    std::vector<Ref<MeshRenderer>> shadowsOff{}, outlineOff{};
};

class MobileRenderTrim final : public Component {
public:
    static constexpr const char* OutlinePass = "Outline";

    explicit MobileRenderTrim(MobileRenderTrimSettings s) : settings(std::move(s)) {}

private:
    void Created() override;
    MobileRenderTrimSettings settings;
};

}  // namespace tovrik
