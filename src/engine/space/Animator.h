// Animator: moves a model's bones. It stands or walks by a number, does one thing when triggered, and can play any
// single clip over all of that; from one to the other it goes softly. It never moves the node itself.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/space/Pose.h"

namespace tovrik {

enum class ParameterKind : std::uint8_t { Number, Trigger };
struct AnimatorParameter {
    std::string name;
    ParameterKind kind;
};

struct AnimatorSettings {  // clips the model doesn't have count as standing still
    std::string idle = "Idle", walk = "Trot", triggered = "Yell";
    std::string walkParameter = "animSpeed";  // a number: 0 stands, 1 walks
    std::string triggerParameter = "Yelling";
};

class Animator final : public Component {
public:
    static constexpr float FadeSeconds = 0.15f;  // from one thing to another

    explicit Animator(std::shared_ptr<const Model> m, const AnimatorSettings& s = {});

    // ---- Parameters ----
    const std::vector<AnimatorParameter>& Parameters() const { return parameters; }
    bool Has(std::string_view name, ParameterKind kind) const;
    // False, and nothing changes, for a name that isn't a parameter of that kind. With damping the number gets near the
    // new value in about that many seconds.
    bool SetNumber(std::string_view name, float value, float dampingSeconds = 0);
    float Number(std::string_view name) const;  // as it is now; 0 for an unknown one
    bool SetTrigger(std::string_view name);     // at the next frame, once
    bool ResetTrigger(std::string_view name);   // withdraws one that hasn't begun

    // ---- Standing, walking and the triggered clip, which ends when it begins to walk ----
    float speed = 1;  // of everything but the single clip
    float phase = 0;  // 0 to 1: so that several don't stand and walk in step
    bool IsTriggered() const { return triggeredTime.has_value(); }
    // Of what it does now, its phase included; 1 is one time round, and it goes on growing.
    double NormalisedTime() const;
    void Restart();  // as on the first frame

    // ---- The single clip, at full weight; one that doesn't loop is over at its end ----
    void Play(std::shared_ptr<const Clip> clip, float clipSpeed = 1);
    void Play(std::shared_ptr<const Clip> clip, float clipSpeed, bool loops);  // whatever the clip itself does
    void StopClip();
    const Clip* PlayingClip() const { return single.clip.clip.get(); }  // none: back to the rest of its life
    double ClipTime() const { return single.time; }                     // seconds; a looping one's goes on growing
    void SetClipTime(double seconds) { single.time = seconds; }

    // ---- Bones, as of this frame's animation ----
    const Model& GetModel() const { return *model; }
    const Pose& CurrentPose() const { return pose; }
    Frame3D BoneInWorld(std::string_view name) const;  // the node's own place for an unknown one

private:
    void Enabled() override;
    void Advance(float seconds);
    void AdvanceSingle(float seconds);
    void FillPose();
    void LeaveSlowly();  // what it shows now

    std::shared_ptr<const Model> model;
    AnimatorSettings settings;
    std::vector<AnimatorParameter> parameters;
    BoneClip idle, walk, triggered;
    Pose pose;

    float walking = 0, walkingTarget = 0, damping = 0;
    double baseTime = 0;  // normalised; a float would stutter after some hours
    bool isTriggerSet = false;
    std::optional<float> triggeredTime;  // normalised
    float triggeredWeight = 0;
    float keptWeight = 0;  // of the pose that it is leaving
    struct Single {
        BoneClip clip;
        double time = 0;
        float speed = 1;
        bool loops = false;
    } single;
};

}  // namespace tovrik
