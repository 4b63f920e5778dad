// Tweens: values that change over time by themselves. They start at once, die with their owner, and their Ref reads
// none when they have ended.
//
//     ScaleTo(node, 1.2f, {.seconds = 0.15, .ease = Ease::OutBack});
//     count = TweenValue(this, 0.0f, score, {.seconds = 0.8, .realTime = true}, [this](float v) { Show(v); });
//     Sequence(this).Append(ScaleTo(node, 1.2f)).Wait(0.5).Append(ScaleTo(node, 1)).Call([this] { node->Destroy(); });
//
// Those of the interface's rects are in engine/interface/RectTweens.h.
#pragma once
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

#include "engine/scene/Easing.h"
#include "engine/scene/Geometry3D.h"
#include "engine/scene/PunchAndShake.h"
#include "engine/scene/Ref.h"

namespace tovrik {

class Node;
class SequenceMotion;

enum class Loop : std::uint8_t {
    Restart,
    Yoyo,         // there and back
    Incremental,  // each goes on where the last one ended
};
constexpr int Endless = -1;

struct TweenSettings {
    double seconds = 0.3;
    Ease ease = Ease::OutQuad;
    double delay = 0;
    bool realTime = false;  // else it follows the frame clock
    int loops = 1;
    Loop loop = Loop::Restart;
    float overshoot = UsualOvershoot;  // of the back easings
    std::function<void()> done{};      // at the end, also when completed early; not when killed
};

struct PunchSettings {
    double seconds = 0.3;
    int vibrations = 8;
    float elasticity = 0.7f;
    double delay = 0;
    bool realTime = false;
    std::function<void()> done{};
};

struct ShakeSettings {
    double seconds = 0.5;
    int vibrations = 10;
    float randomness = 90;  // degrees
    double delay = 0;
    bool realTime = false;
    std::function<void()> done{};
};

// What a tween does to the game. `part` is 0 at its start and 1 at its end, less or more where an easing swings past,
// and goes on growing over incremental loops.
class Motion {
public:
    virtual ~Motion() = default;
    virtual void Begin() {}  // after the delay, before the first Show
    virtual void Show(double part, int loop) = 0;
};

class Tween final : public Object {
public:
    ~Tween() override = default;
    static Ref<Tween> Start(Object* owner, TweenSettings settings, std::unique_ptr<Motion> motion);
    void Kill();      // everything stays as it is
    void Complete();  // jumps to the end; an endless one to the end of a loop

private:
    friend class World;
    friend class Sequence;
    friend class SequenceMotion;
    Tween(Object* owner, TweenSettings settings, std::unique_ptr<Motion> motion);
    void Step();
    void ShowAt(double time);  // since it was started, delay included
    void Finish();
    double Length() const;  // delay and all loops

    Ref<Object> owner;
    TweenSettings settings;
    std::unique_ptr<Motion> motion;
    double startedAt;
    bool hasBegun = false;
};

struct SequenceSettings {
    double delay = 0;
    bool realTime = false;
    int loops = 1;
    Loop loop = Loop::Restart;
    std::function<void()> done{};
};

// Tweens after one another or beside each other. Those it takes run on its clock, no longer on their own.
class Sequence {
public:
    explicit Sequence(Object* owner, SequenceSettings settings = {});
    Sequence& Append(Ref<Tween> tween);  // after all that is there
    Sequence& Join(Ref<Tween> tween);    // beside what was added last
    Sequence& Insert(double second, Ref<Tween> tween);
    Sequence& Wait(double seconds);
    Sequence& Call(std::function<void()> callback);  // not on the way back of a yoyo
    operator Ref<Tween>() const { return whole; }

private:
    void Stretch();
    Ref<Tween> whole;
    SequenceMotion* motion;  // lives as long as `whole`
};

// ---- Tweens of anything ----

constexpr float Blend(float a, float b, float t) { return a + (b - a) * t; }
constexpr Vec3 Blend(Vec3 a, Vec3 b, float t) { return Lerp(a, b, t); }
inline Quaternion Blend(Quaternion a, Quaternion b, float t) { return Slerp(a, b, t); }

template <class T, class Shown> class ValueMotion final : public Motion {
public:
    ValueMotion(T a, T b, Shown s) : from(a), to(b), show(std::move(s)) {}
    void Show(double part, int) override { show(Blend(from, to, static_cast<float>(part))); }

private:
    T from, to;
    Shown show;
};

template <class T, class Get, class Set> class PropertyMotion final : public Motion {
public:
    PropertyMotion(T t, Get g, Set s) : to(t), get(std::move(g)), set(std::move(s)) {}
    void Begin() override { from = get(); }
    void Show(double part, int) override { set(Blend(from, to, static_cast<float>(part))); }

private:
    T from{}, to;
    Get get;
    Set set;
};

template <class T, class Get, class Set, class Offset> class OffsetMotion final : public Motion {
public:
    OffsetMotion(Get g, Set s, Offset o) : get(std::move(g)), set(std::move(s)), offset(std::move(o)) {}
    void Begin() override { rest = get(); }
    void Show(double part, int) override { set(rest + offset(static_cast<float>(part))); }

private:
    T rest{};
    Get get;
    Set set;
    Offset offset;
};

// From one value to another: floats, Vec3, quaternions, and whatever has a function Blend(a, b, t).
template <class T, class Shown>
Ref<Tween> TweenValue(Object* owner, T from, std::type_identity_t<T> to, TweenSettings settings, Shown show) {
    return Tween::Start(owner, std::move(settings), std::make_unique<ValueMotion<T, Shown>>(from, to, std::move(show)));
}

// A property, from the value it has when the delay is over.
template <class T, class Get, class Set>
Ref<Tween> TweenProperty(Object* owner, T to, TweenSettings settings, Get get, Set set) {
    return Tween::Start(owner, std::move(settings),
                        std::make_unique<PropertyMotion<T, Get, Set>>(to, std::move(get), std::move(set)));
}

// A property that swings about its value and comes back to it: value = rest + amount * factor.
template <class T, class Get, class Set>
Ref<Tween> PunchProperty(Object* owner, T amount, PunchSettings p, Get get, Set set) {
    auto offset = [amount, seconds = p.seconds, vibrations = p.vibrations, elasticity = p.elasticity](float t) {
        return amount * PunchAt(t, seconds, vibrations, elasticity);
    };
    return Tween::Start(
        owner, {p.seconds, Ease::Linear, p.delay, p.realTime, 1, Loop::Restart, 0, std::move(p.done)},
        std::make_unique<OffsetMotion<T, Get, Set, decltype(offset)>>(std::move(get), std::move(set), offset));
}

// `toValue` turns an offset of length 1 or less into the property's kind, strength included.
template <class T, class Get, class Set, class ToValue>
Ref<Tween> ShakeProperty(Object* owner, ShakeSettings s, Get get, Set set, ToValue toValue) {
    static std::uint32_t shakes = 0;
    auto offset = [toValue, seed = ++shakes, seconds = s.seconds, vibrations = s.vibrations, randomness = s.randomness](
                      float t) { return toValue(ShakeAt(t, seconds, vibrations, randomness, seed)); };
    return Tween::Start(
        owner, {s.seconds, Ease::Linear, s.delay, s.realTime, 1, Loop::Restart, 0, std::move(s.done)},
        std::make_unique<OffsetMotion<T, Get, Set, decltype(offset)>>(std::move(get), std::move(set), offset));
}

// ---- Tweens of a node's place in space, relative to its parent ----

Ref<Tween> MoveTo(Node* node, Vec3 position, TweenSettings settings = {});
Ref<Tween> ScaleTo(Node* node, Vec3 scale, TweenSettings settings = {});
Ref<Tween> ScaleTo(Node* node, float scale, TweenSettings settings = {});
Ref<Tween> TurnTo(Node* node, Quaternion rotation, TweenSettings settings = {});  // the short way
// About one of its own axes, any number of degrees; with incremental loops it keeps turning.
Ref<Tween> TurnBy(Node* node, Vec3 axis, float degrees, TweenSettings settings = {});
Ref<Tween> PunchScale(Node* node, Vec3 amount, PunchSettings settings = {});

}  // namespace tovrik
