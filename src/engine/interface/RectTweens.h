// Tweens of what lies on a canvas. How they run, end and are joined: engine/scene/Tween.h.
#pragma once
#include "engine/interface/Rect.h"
#include "engine/scene/Tween.h"

namespace tovrik {

constexpr Vec2 Blend(Vec2 a, Vec2 b, float t) { return a + (b - a) * t; }
constexpr Colour Blend(Colour a, Colour b, float t) {
    return {Blend(a.r, b.r, t), Blend(a.g, b.g, t), Blend(a.b, b.b, t), Blend(a.a, b.a, t)};
}

Ref<Tween> MoveTo(Rect* rect, Vec2 position, TweenSettings settings = {});  // from its anchors
Ref<Tween> ScaleTo(Rect* rect, Vec2 scale, TweenSettings settings = {});
Ref<Tween> ScaleTo(Rect* rect, float scale, TweenSettings settings = {});
Ref<Tween> TurnTo(Rect* rect, float degrees, TweenSettings settings = {});  // the way the numbers go
Ref<Tween> FadeTo(Rect* rect, float alpha, TweenSettings settings = {});

Ref<Tween> PunchScale(Rect* rect, Vec2 amount, PunchSettings settings = {});
Ref<Tween> ShakePosition(Rect* rect, float strength, ShakeSettings settings = {});
Ref<Tween> ShakeRotation(Rect* rect, float degrees, ShakeSettings settings = {});

// Any setting of a part: TweenSetting(image, &ImageSettings::tint, Rgb(0xFF5C8A), {.seconds = 0.2});
template <class P, class Settings, class V>
Ref<Tween> TweenSetting(P* part, V Settings::* field, std::type_identity_t<V> to, TweenSettings settings = {}) {
    return TweenProperty(
        part, to, std::move(settings), [part, field] { return part->Get().*field; },
        [part, field](V value) {
            auto edit = part->Edit();
            edit.operator->()->*field = value;
        });
}

}  // namespace tovrik
