// Dims the stage's key light while a take is played back, and brings it back once it is scored.
#pragma once
#include "engine/scene/Component.h"

namespace tovrik {

class DirectionalLight;
class RoundController;

struct StageLightingSettings {
    Ref<RoundController> roundController{};  // none: the scene's
    Ref<DirectionalLight> keyLight{};        // none: the first one that shines
    float dimIntensity = 0.1f, dimSeconds = 0.7f;
    float restoreSeconds = 0.9f, restoreDelaySeconds = 0;
};

class StageLighting final : public Component {
public:
    explicit StageLighting(StageLightingSettings s = {}) : settings(s) {}

    // How dark it is: 0 in full light, 1 while a take is played back. Whatever else changes with the light follows it.
    float Darkness() const;

private:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Dim();
    void Restore();
    void StartFade(float intensity, float seconds, float delay);
    Routine<> FadeTo(float intensity, float seconds, float delay);

    StageLightingSettings settings;
    float fullIntensity = 1;
    bool captured = false;
    Ref<Task> fade;
};

}  // namespace tovrik
