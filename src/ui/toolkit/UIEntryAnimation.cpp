#include "ui/toolkit/UIEntryAnimation.h"

namespace tovrik {

void UIEntryAnimation::Configure(EntrySettings next) {
    Restore();
    settings = std::move(next);
}

bool UIEntryAnimation::IsPlaying() const {
    return std::ranges::any_of(tweens, [](const Ref<Tween>& tween) { return tween.Get() != nullptr; });
}

void UIEntryAnimation::Collect() {
    node->rect->Rebuild();  // homes are where the layout has put them
    std::vector<Rect*> all = settings.targets;
    if (all.empty())
        for (const auto& child : node->ChildList()) all.push_back(child->rect);
    entering.clear();
    for (Rect* rect : all) entering.push_back({rect, rect ? rect->Get().at.position : Vec2{}});
}

void UIEntryAnimation::Play() {
    if (!node->rect) return;
    Restore();
    Collect();
    double start = settings.delay;
    for (const Target& target : entering) {
        const double delay = std::exchange(start, start + settings.stagger);
        Rect* rect = target.rect;
        if (!rect) continue;
        {
            auto edit = rect->Edit();
            edit->at.scale = {settings.startScale, settings.startScale};
            edit->at.position = target.home + settings.offset;
            edit->alpha = 0;
        }
        const TweenSettings how{.seconds = settings.duration, .ease = settings.ease, .delay = delay, .realTime = true};
        if (MovesPosition()) tweens.push_back(MoveTo(rect, target.home, how));
        tweens.push_back(ScaleTo(rect, 1, how));
        tweens.push_back(FadeTo(rect, 1, {.seconds = settings.duration * 0.6, .delay = delay, .realTime = true}));
    }
}

void UIEntryAnimation::Restore() {
    if (!IsPlaying()) return tweens.clear();
    for (const Ref<Tween>& tween : std::exchange(tweens, {}))
        if (tween) tween->Kill();
    for (const Target& target : entering) {
        if (!target.rect) continue;
        auto edit = target.rect->Edit();
        if (MovesPosition()) edit->at.position = target.home;
        edit->at.scale = {1, 1};
        edit->alpha = 1;
    }
}

}  // namespace tovrik
