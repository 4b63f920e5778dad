#include "engine/space/Animator.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Transform.h"
#include "engine/scene/World.h"

namespace tovrik {

Animator::Animator(std::shared_ptr<const Model> m, const AnimatorSettings& s)
    : model(std::move(m)),
      settings(s),
      parameters{{s.walkParameter, ParameterKind::Number}, {s.triggerParameter, ParameterKind::Trigger}},
      idle(model->FindClip(s.idle), model->skeleton),
      walk(model->FindClip(s.walk), model->skeleton),
      triggered(model->FindClip(s.triggered), model->skeleton),
      pose(model) {}

void Animator::Enabled() {
    On(world->Animating, [this] { Advance(float(world->delta)); });
    FillPose();
}

bool Animator::Has(std::string_view name, ParameterKind kind) const {
    return std::ranges::any_of(parameters, [&](const auto& p) { return p.name == name && p.kind == kind; });
}

bool Animator::SetNumber(std::string_view name, float value, float dampingSeconds) {
    if (!Has(name, ParameterKind::Number)) return false;
    if (value > 0 && triggeredTime) {
        LeaveSlowly();
        triggeredTime.reset();
        triggeredWeight = 0;
    }
    walkingTarget = value;
    damping = dampingSeconds;
    if (damping <= 0) walking = value;
    return true;
}

float Animator::Number(std::string_view name) const { return Has(name, ParameterKind::Number) ? walking : 0; }

bool Animator::SetTrigger(std::string_view name) {
    if (!Has(name, ParameterKind::Trigger)) return false;
    return isTriggerSet = true;
}

bool Animator::ResetTrigger(std::string_view name) {
    if (!Has(name, ParameterKind::Trigger)) return false;
    isTriggerSet = false;
    return true;
}

double Animator::NormalisedTime() const { return triggeredTime ? *triggeredTime : baseTime + phase; }

void Animator::Restart() {
    walking = walkingTarget = damping = triggeredWeight = keptWeight = 0;
    baseTime = 0;
    isTriggerSet = false;
    triggeredTime.reset();
    single = {};
    FillPose();
}

void Animator::Play(std::shared_ptr<const Clip> clip, float clipSpeed) {
    const bool loops = clip && clip->loops;
    Play(std::move(clip), clipSpeed, loops);
}

void Animator::Play(std::shared_ptr<const Clip> clip, float clipSpeed, bool loops) {
    LeaveSlowly();
    single = {{std::move(clip), model->skeleton}, 0, clipSpeed, loops};
}

void Animator::StopClip() {
    if (!single.clip) return;
    LeaveSlowly();
    single = {};
}

void Animator::LeaveSlowly() {
    pose.Keep();
    keptWeight = 1;
}

static float LengthOf(const BoneClip& clip) { return clip && clip->length > 0 ? clip->length : 1; }

void Animator::Advance(float seconds) {
    walking =
        damping > 0 ? walkingTarget + (walking - walkingTarget) * std::exp(-3 * seconds / damping) : walkingTarget;
    const float walkPart = std::clamp(walking, 0.0f, 1.0f), step = seconds * speed;
    baseTime += step / std::lerp(LengthOf(idle), LengthOf(walk), walkPart);

    if (triggeredTime) *triggeredTime += step / LengthOf(triggered);
    if (std::exchange(isTriggerSet, false)) triggeredTime = 0;
    if (triggeredTime && *triggeredTime >= 1) triggeredTime.reset();
    const float fade = seconds / FadeSeconds;
    triggeredWeight = std::clamp(triggeredWeight + (triggeredTime ? fade : -fade), 0.0f, 1.0f);

    AdvanceSingle(seconds);
    keptWeight = std::max(keptWeight - fade, 0.0f);
    FillPose();
}

void Animator::AdvanceSingle(float seconds) {
    if (!single.clip) return;
    single.time += seconds * single.speed;
    const bool isOver = single.speed < 0 ? single.time < 0 : single.time >= single.clip->length;
    if (isOver && !single.loops) StopClip();
}

// Where a clip is after so many times round.
static float TimeIn(const BoneClip& clip, double rounds) { return float(rounds - std::floor(rounds)) * clip->length; }

void Animator::FillPose() {
    pose.Clear();
    pose.AddKept(keptWeight);
    const float now = 1 - keptWeight;
    if (single.clip) {
        const BoneClip& clip = single.clip;
        pose.Add(clip, single.loops ? TimeIn(clip, single.time / LengthOf(clip)) : float(single.time), now);
    } else {
        const float over = triggered ? triggeredWeight : 0, walkPart = std::clamp(walking, 0.0f, 1.0f);
        if (idle) pose.Add(idle, TimeIn(idle, baseTime + phase), now * (1 - over) * (1 - walkPart));
        if (walk) pose.Add(walk, TimeIn(walk, baseTime + phase), now * (1 - over) * walkPart);
        if (over > 0)
            pose.Add(triggered, triggeredTime ? TimeIn(triggered, *triggeredTime) : triggered->length, now * over);
    }
    pose.Finish();
}

Frame3D Animator::BoneInWorld(std::string_view name) const {
    const Frame3D& place = node->Transform().World();
    const int bone = model->skeleton.Find(name);
    return bone < 0 ? place : place.Nest(pose.Bones()[std::size_t(bone)]);
}

}  // namespace tovrik
