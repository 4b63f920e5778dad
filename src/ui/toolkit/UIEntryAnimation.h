// UIEntryAnimation: the children of a panel come in one after the other, each time it is enabled. They slide, grow and
// fade in, and stand at home at the end, however it ends.
#pragma once
#include <vector>

#include "engine/interface/RectTweens.h"

namespace tovrik {

struct EntrySettings {
    std::vector<Rect*> targets{};  // none: all direct children
    Vec2 offset{0, -60};           // from where they come; none: they only grow and fade in
    float startScale = 0.94f;
    double duration = 0.35, stagger = 0.05, delay = 0;
    Ease ease = Ease::OutCubic;
};

class UIEntryAnimation final : public Component {
public:
    explicit UIEntryAnimation(EntrySettings s = {}) : settings(std::move(s)) {}
    void Configure(EntrySettings next);  // plays at the next opening, or by Play
    void Play();
    bool IsPlaying() const;

private:
    void Enabled() override { Play(); }
    void Disabled() override { Restore(); }
    void Collect();
    void Restore();
    bool MovesPosition() const { return settings.offset != Vec2{}; }

    struct Target {
        Ref<Rect> rect;
        Vec2 home;
    };
    EntrySettings settings;
    std::vector<Target> entering;
    std::vector<Ref<Tween>> tweens;
};

}  // namespace tovrik
