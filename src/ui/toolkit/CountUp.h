// A number that runs from one value to another before the player's eyes.
//
//     counting = CountUp(this, {.from = 12, .to = 87, .seconds = 0.8}, [this](int value, float) { Show(value); });
#pragma once
#include "engine/base/Numbers.h"
#include "engine/scene/Tween.h"

namespace tovrik {

struct CountUpSettings {
    int from = 0, to = 0;
    double seconds = 0.5;
    Ease ease = Ease::OutCubic;
    std::function<void()> done{};
};

// `show` is told each whole number that is reached, after the first one, and how much of the way is done: 0 to 1.
template <class F> Ref<Tween> CountUp(Object* owner, const CountUpSettings& settings, F show) {
    auto step = [from = static_cast<float>(settings.from), way = static_cast<float>(settings.to - settings.from),
                 shown = settings.from, show = std::move(show)](float part) mutable {
        const int value = RoundToInt(from + way * part);
        if (std::exchange(shown, value) != value) show(value, part);
    };
    return TweenValue(owner, 0.0f, 1.0f,
                      {.seconds = settings.seconds, .ease = settings.ease, .realTime = true, .done = settings.done},
                      std::move(step));
}

}  // namespace tovrik
