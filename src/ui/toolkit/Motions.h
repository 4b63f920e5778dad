// Small motions that run while they are enabled. What moves in every frame belongs on a canvas of its own: see
// Canvas.h.
#pragma once
#include "engine/interface/RectTweens.h"

namespace tovrik {

// Draws the eye: swells and shrinks for ever.
struct PulseSettings {
    float amplitude = 0.04f;
    double seconds = 1.5, delay = 0;  // one way; before the first
};
class AttentionPulse final : public Component {
public:
    explicit AttentionPulse(const PulseSettings& s = {}) : settings(s) {}

private:
    void Created() override { rest = node->rect->Get().at.scale; }
    void Enabled() override;
    void Disabled() override;
    const PulseSettings settings;
    Vec2 rest{1, 1};
    Ref<Tween> pulse;
};

class Spinner final : public Component {
public:
    explicit Spinner(float turns = -0.9f) : turnsPerSecond(turns) {}
    float turnsPerSecond;  // counter-clockwise

private:
    void Enabled() override { Turn(0); }
    void Frame() override;
    void Turn(float degrees) const { node->rect->Edit()->at.rotation = degrees; }
};

}  // namespace tovrik
