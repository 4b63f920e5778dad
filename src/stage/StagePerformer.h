// A character on the stage: it walks, turns, is heard and smokes as it goes, wears its player's aura, and performs. It
// knows no rules: the cast, the choreographer and the cameras tell it what to do.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Geometry3D.h"
#include "engine/sound/AudioClip.h"
#include "engine/space/ParticleSystem.h"

namespace tovrik {

class Animator;
class AudioSource;
class RevealAnimationPlayer;

struct StagePerformerSettings {
    float moveSpeed = 2.4f;  // m/s
    float turnSpeedDegrees = 540;
    float arriveDistance = 0.05f;
    Ref<Node> closeUpTarget{};  // in its own hierarchy; none: the character
    Ref<Animator> animator{};   // none: the first one on the character or below

    std::string speedFloat = "animSpeed", walkingBool{}, performingTrigger = "Yelling";  // parameters; empty: none
    float moveAnimSpeed = 1, speedDampSeconds = 0.15f;
    bool varyAnimation = true;
    Range animationSpeedRange{0.92f, 1.08f};

    std::vector<AudioClipRef> footstepClips{};  // empty: the ones all share
    int stepsPerCycle = 2;
    float stepCycleOffset = 0, secondsPerStep = 0.27f;
    float footstepVolume = 1.4f;
    Range footstepPitch{0.9f, 1.1f};
    float footstepSpatialBlend = 0.8f, footstepAudibleRadius = 12;

    Node* (*smokeTrailTemplate)(Node* character) = nullptr;  // builds a node with particle systems; none: no smoke
    Vec3 smokeOffset{};

    float auraFadeSeconds = 0.45f;
    int auraScoreThreshold = 70;  // from this score on a take lights the aura ...
    float auraScoreSeconds = 6;   // ... for so long
};

class StagePerformer final : public Component {
public:
    static constexpr const char* FootstepsResourceFolder = "Audio/Footsteps";

    explicit StagePerformer(StagePerformerSettings s = {}) : settings(std::move(s)) {}
    const StagePerformerSettings settings;

    // Walks end when the character has arrived and turned. One that begins, SnapHome and the character's end quietly
    // end the one before. They answer whether they got there. Whoever stops waiting stops the character where it is.
    Routine<bool> WalkTo(Ref<Node> target);
    Routine<bool> WalkHome();
    void SnapHome();
    bool IsAway() const { return isAway; }  // from the start of a walk to a target until it is home again
    bool IsWalking() const { return isWalking; }

    void Perform();  // the reveal animation, or else a yell
    void CancelPerform();
    bool PlayRevealAnimation();  // false: the player has none
    void SetRevealAnimation(int index) { revealAnimation = index; }

    void SetAura(int index);  // -1: none
    void ReportAuraScore(int score);
    void ApplyVariation(int rank);  // so that no two stand and walk alike

    Node* CloseUpTarget();
    Animator* GetAnimator() const { return animator; }

private:
    void Created() override;
    void Frame() override;

    void FindParameters();
    void AddFootsteps();
    void AddSmokeTrail();

    static Routine<bool> Go(Ref<StagePerformer> who, Ref<Node> target, bool isHome);
    int BeginWalk();                      // its number
    bool StepTo(Vec3 to);                 // false: it has arrived
    bool TurnTowards(Quaternion facing);  // false: it looks there
    void SetWalking(bool on);
    void StopReveal();

    std::int64_t StepIndex() const;
    void ResetFootsteps();
    void TickFootsteps();
    void PlayFootstep();

    void UpdateAura();
    void ApplyAuraLevel();

    Ref<Animator> animator;
    bool hasSpeed = false, hasWalking = false, hasTrigger = false;
    Vec3 homePosition;
    Quaternion homeRotation;
    int walk = 0;  // the number of the latest one
    bool isAway = false, isWalking = false;

    AudioSource* footsteps = nullptr;
    float stepTimer = 0;
    std::int64_t lastStep = 0;
    std::vector<Ref<ParticleSystem>> smoke;

    int aura = -1;
    bool hasSetAura = false;
    Ref<Node> auraEffect;
    std::vector<Ref<ParticleSystem>> auraSources;
    float auraLevel = 0;
    double auraLitUntil = 0;

    int revealAnimation = -1;
    Ref<RevealAnimationPlayer> reveal;
    bool hasWarnedOfTarget = false;
};

}  // namespace tovrik
