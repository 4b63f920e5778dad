// PhaseFader: shows the rect on its node in some phases of a round only, and fades it in and out.
#pragma once
#include <optional>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Tween.h"
#include "gameplay/RoundPhase.h"

namespace tovrik {

struct PhaseFaderSettings {
    std::vector<RoundPhase> visiblePhases{RoundPhase::Reveal};
    float fadeInSeconds = 0.6f, fadeOutSeconds = 0.4f;
    float visibleAlpha = 1;
};

class PhaseFader final : public Component {
public:
    explicit PhaseFader(PhaseFaderSettings s = {}) : settings(std::move(s)) {}

private:
    void Frame() override;
    bool IsVisiblePhase() const;
    void Fade(bool show, bool instant);

    PhaseFaderSettings settings;
    Ref<Tween> fadeTween;
    std::optional<bool> shown;  // nothing before its first frame, which doesn't fade
};

}  // namespace tovrik
