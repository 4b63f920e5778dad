#include "engine/scene/Tween.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "engine/scene/Transform.h"
#include "engine/scene/World.h"

namespace tovrik {

namespace {

constexpr double rounding = 1e-6;  // 60 frames of 1/60 s are a second
constexpr double shortestLoop = 1e-3;

double Now(bool isRealTime) { return isRealTime ? world->realTime : world->time; }

}  // namespace

Tween::Tween(Object* o, TweenSettings s, std::unique_ptr<Motion> m)
    : owner(o), settings(std::move(s)), motion(std::move(m)), startedAt(Now(settings.realTime)) {
    if (settings.loops != 1) settings.seconds = std::max(settings.seconds, shortestLoop);
}

Ref<Tween> Tween::Start(Object* owner, TweenSettings settings, std::unique_ptr<Motion> motion) {
    Tween* tween = new Tween(owner, std::move(settings), std::move(motion));
    world->tweens.emplace_back(tween);
    if (owner && !owner->IsAlive()) tween->Kill();
    return tween;
}

void Tween::Kill() { Expire(); }

double Tween::Length() const {
    return settings.delay + std::max(0.0, settings.seconds) * (settings.loops == Endless ? 1 : settings.loops);
}

void Tween::Complete() {
    if (!IsAlive()) return;
    if (owner.IsLost()) return Kill();
    if (settings.loops == Endless) {
        double passed = std::max(0.0, Now(settings.realTime) + rounding - startedAt - settings.delay);
        settings.loops = 1 + static_cast<int>(passed / settings.seconds);
    }
    ShowAt(Length());
    Finish();
}

void Tween::Finish() {
    if (!IsAlive()) return;  // killed by what it changed
    Expire();
    if (settings.done) settings.done();
}

void Tween::Step() {
    if (!IsAlive()) return;
    if (owner.IsLost()) return Kill();
    try {
        double time = Now(settings.realTime) - startedAt + rounding;
        if (time < settings.delay) return;
        ShowAt(time);
        if (settings.loops != Endless && time >= Length()) Finish();
    } catch (...) {
        LogException("tween");
        Kill();
    }
}

void Tween::ShowAt(double time) {
    if (!hasBegun) {
        hasBegun = true;
        motion->Begin();
    }
    double position = settings.seconds > 0 ? std::max(0.0, time - settings.delay) / settings.seconds : 1;
    double loop = std::floor(position);
    if (settings.loops != Endless) loop = std::min(loop, settings.loops - 1.0);
    double t = std::min(position - loop, 1.0);
    bool isOnTheWayBack = settings.loop == Loop::Yoyo && std::fmod(loop, 2) == 1;
    double part = Eased(settings.ease, static_cast<float>(isOnTheWayBack ? 1 - t : t), settings.overshoot);
    if (settings.loop == Loop::Incremental) part += loop;
    motion->Show(part, static_cast<int>(loop));
}

// ---- Sequences ----

class SequenceMotion final : public Motion {
public:
    struct Item {
        std::unique_ptr<Tween> tween;    // or
        std::function<void()> callback;  // at its start
        double start = 0, end = 0;
    };
    bool isYoyo = false;
    double length = 0, lastStart = 0;

    void Add(double start, Item item) {
        item.start = start;
        item.end = start + (item.tween ? item.tween->Length() : 0);
        length = std::max(length, item.end);
        lastStart = start;
        auto after = std::ranges::upper_bound(items, start, {}, &Item::start);
        items.insert(after, std::move(item));
    }

    void Show(double part, int loop) override {
        for (; lastLoop < loop; ++lastLoop) {  // a long frame may hold the end of one loop and the start of the next
            PlayTo(IsOnTheWayBack(lastLoop) ? 0 : length);
            shown = IsOnTheWayBack(lastLoop + 1) ? length + 1 : -1;
        }
        PlayTo(part * length);
    }

private:
    bool IsOnTheWayBack(int loop) const { return isYoyo && loop % 2 == 1; }

    // Moves only what lies between the last time and this one, so that what has ended leaves its value to others.
    void PlayTo(double now) {
        double before = std::exchange(shown, now);
        if (now >= before) {
            for (std::size_t i = 0; i < items.size(); ++i)
                if (items[i].start <= now && items[i].end > before) Play(items[i], now, true);
        } else {
            for (std::size_t i = items.size(); i-- > 0;)
                if (items[i].end >= now && items[i].start < before) Play(items[i], now, false);
        }
    }

    static void Play(Item& item, double now, bool isForward) {
        if (!item.tween) {
            auto call = item.callback;  // it may add to this sequence
            if (isForward) call();
            return;
        }
        Tween& tween = *item.tween;
        double time = std::clamp(now, item.start, item.end) - item.start;
        if (!tween.IsAlive() || tween.owner.IsLost() || (time < tween.settings.delay && !tween.hasBegun)) return;
        bool hasEnded = isForward && now >= item.end;
        tween.ShowAt(time);
        if (hasEnded && tween.settings.done) tween.settings.done();
    }

    std::vector<Item> items;  // by start; equal ones as they were added
    double shown = -1;        // the last time played; before a loop, outside of it all
    int lastLoop = 0;
};

Sequence::Sequence(Object* owner, SequenceSettings s) {
    auto made = std::make_unique<SequenceMotion>();
    made->isYoyo = s.loop == Loop::Yoyo;
    motion = made.get();
    Loop loop = made->isYoyo ? Loop::Yoyo : Loop::Restart;
    whole = Tween::Start(owner, {0, Ease::Linear, s.delay, s.realTime, s.loops, loop, 0, std::move(s.done)},
                         std::move(made));
}

Sequence& Sequence::Insert(double second, Ref<Tween> tween) {
    if (!whole || !tween) return *this;
    auto& free = world->tweens;  // from now on only the sequence moves it
    auto it = std::ranges::find_if(free, [&](auto& t) { return t.get() == tween.Get(); });
    if (it == free.end()) return *this;
    if ((*it)->settings.loops == Endless) (*it)->settings.loops = 1;  // what comes after it has to have its turn
    motion->Add(second, {.tween = std::move(*it), .callback = {}});
    Stretch();
    return *this;
}

Sequence& Sequence::Append(Ref<Tween> tween) { return whole ? Insert(motion->length, tween) : *this; }
Sequence& Sequence::Join(Ref<Tween> tween) { return whole ? Insert(motion->lastStart, tween) : *this; }

Sequence& Sequence::Wait(double seconds) {
    if (!whole) return *this;
    motion->length += seconds;
    Stretch();
    return *this;
}

Sequence& Sequence::Call(std::function<void()> callback) {
    if (!whole) return *this;
    motion->Add(motion->length, {.tween = nullptr, .callback = std::move(callback)});
    Stretch();
    return *this;
}

void Sequence::Stretch() {
    bool isLooping = whole->settings.loops != 1;
    whole->settings.seconds = isLooping ? std::max(motion->length, shortestLoop) : motion->length;
}

// ---- Places in space ----

Ref<Tween> MoveTo(Node* node, Vec3 position, TweenSettings settings) {
    return TweenProperty(
        node, position, std::move(settings), [node] { return node->Transform().Position(); },
        [node](Vec3 p) { node->Transform().SetPosition(p); });
}

Ref<Tween> ScaleTo(Node* node, Vec3 scale, TweenSettings settings) {
    return TweenProperty(
        node, scale, std::move(settings), [node] { return node->Transform().Scale(); },
        [node](Vec3 s) { node->Transform().SetScale(s); });
}

Ref<Tween> ScaleTo(Node* node, float scale, TweenSettings settings) {
    return ScaleTo(node, Vec3{scale, scale, scale}, std::move(settings));
}

Ref<Tween> TurnTo(Node* node, Quaternion rotation, TweenSettings settings) {
    return TweenProperty(
        node, rotation, std::move(settings), [node] { return node->Transform().Rotation(); },
        [node](Quaternion r) { node->Transform().SetRotation(r); });
}

Ref<Tween> TurnBy(Node* node, Vec3 axis, float degrees, TweenSettings settings) {
    class Turning final : public Motion {
    public:
        Turning(Node* n, Vec3 a, float d) : node(n), axis(a), degrees(d) {}
        void Begin() override { from = node->Transform().Rotation(); }
        void Show(double part, int) override {
            auto turned = static_cast<float>(std::fmod(part * degrees, 360.0));
            node->Transform().SetRotation(from * Quaternion::About(axis, turned));
        }

    private:
        Node* node;
        Vec3 axis;
        float degrees;
        Quaternion from;
    };
    return Tween::Start(node, std::move(settings), std::make_unique<Turning>(node, axis, degrees));
}

Ref<Tween> PunchScale(Node* node, Vec3 amount, PunchSettings settings) {
    return PunchProperty(
        node, amount, std::move(settings), [node] { return node->Transform().Scale(); },
        [node](Vec3 s) { node->Transform().SetScale(s); });
}

}  // namespace tovrik
