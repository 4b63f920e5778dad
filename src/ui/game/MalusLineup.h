// MalusLineup: shows before a game which sabotages its wheel holds: their icons pop up one after the other.
//
//     lineup = MalusLineup::Create(canvas->rect, popClip);
//     co_await lineup->Play(slots, 4);
#pragma once
#include <vector>

#include "engine/interface/Rect.h"
#include "engine/scene/Tween.h"
#include "engine/sound/AudioClip.h"
#include "gameplay/WheelRound.h"

namespace tovrik {

class MalusLineup final : public Component {
public:
    static constexpr float PlateSize = 104, Spacing = 26, BottomMargin = 130;
    static constexpr float PopSeconds = 0.42f, FadeSeconds = 0.4f;

    static MalusLineup* Create(Rect* parent, AudioClipRef popClip);  // hidden

    // Takes about `seconds`, and ends when everything has faded out. Stopped before that, it hides at once.
    Routine<> Play(WheelSlots slots, float seconds);

private:
    void Clear();
    void AddPlate(const WheelSlot& slot, float x);
    void Pop(Rect* plate);

    AudioClipRef popClip;
    std::vector<Ref<Rect>> plates;  // in the order of the wheel
};

}  // namespace tovrik
