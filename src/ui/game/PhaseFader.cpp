#include "ui/game/PhaseFader.h"

#include <algorithm>

#include "core/session/GameSession.h"
#include "engine/interface/RectTweens.h"

namespace tovrik {

void PhaseFader::Frame() {
    const bool show = IsVisiblePhase();
    if (shown == show) return;
    const bool isFirst = !shown;
    shown = show;
    Fade(show, isFirst);
}

bool PhaseFader::IsVisiblePhase() const {
    if (settings.visiblePhases.empty() || !GameSession::Exists()) return false;
    return std::ranges::count(settings.visiblePhases, GameSession::Instance()->State().Phase()) > 0;
}

void PhaseFader::Fade(bool show, bool instant) {
    if (fadeTween) fadeTween->Kill();
    const float alpha = show ? settings.visibleAlpha : 0,
                seconds = show ? settings.fadeInSeconds : settings.fadeOutSeconds;
    node->rect->Edit()->blocksPointers = show;
    if (instant || seconds <= 0)
        node->rect->SetAlpha(alpha);
    else
        fadeTween = FadeTo(node->rect, alpha, {.seconds = seconds, .ease = Ease::Linear, .realTime = true});
}

}  // namespace tovrik
