// Makes the dimmed key light a night with one spotlight: the wall turns dark, and a warm beam follows whoever performs.
#pragma once
#include "engine/interface/Image.h"
#include "engine/scene/Component.h"
#include "engine/scene/Geometry3D.h"
#include "ui/toolkit/Look.h"

namespace tovrik {

class MeshRenderer;
class PointLight;
class RoundController;
class StageChoreographer;
class StageLighting;
class Surroundings;

struct StageMoodSettings {
    Ref<StageLighting> lighting{};
    Ref<StageChoreographer> choreographer{};
    Ref<RoundController> roundController{};
    Ref<Surroundings> surroundings{};
    Ref<Image> wall{};       // with the shader of stage walls
    Ref<PointLight> lamp{};  // shines from before the performer
    Ref<Node> beam{};        // its renderers fade in with the dark
    Ref<Node> microphone{};  // lit while nobody performs
    Look::Wall day = Look::Daylight, night = Look::Night;
    Colour dayAmbient{0.80f, 0.68f, 0.88f, 1}, nightAmbient{0.40f, 0.31f, 0.56f, 1};
    float lampIntensity = 3.6f;
};

class StageMood final : public Component {
public:
    explicit StageMood(const StageMoodSettings& s) : settings(s) {}

private:
    void Created() override;
    void Enabled() override { Show(0); }
    void LateFrame() override;
    void Show(float darkness);
    void ShowLamp();
    void FollowPerformer();
    void FollowSound();

    StageMoodSettings settings;
    std::vector<Ref<MeshRenderer>> beams;
    Vec3 lampOffset;
    float shown = 0, loudness = 0, shownLoudness = -1;
};

}  // namespace tovrik
