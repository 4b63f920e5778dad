#include "stage/StagePerformer.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "core/audio/AudioManager.h"
#include "core/choices/AuraCatalog.h"
#include "core/choices/AuraEffect.h"
#include "core/choices/RevealAnimationCatalog.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Resources.h"
#include "engine/scene/Transform.h"
#include "engine/scene/World.h"
#include "engine/space/Animator.h"
#include "engine/space/SoundPlace.h"
#include "stage/RevealAnimationPlayer.h"
#include "stage/StageMeasures.h"

namespace tovrik {

static float Draw(Range range) {
    static std::minstd_rand random{std::random_device{}()};
    return std::uniform_real_distribution<float>(0, 1)(random) * (range.most - range.least) + range.least;
}

void StagePerformer::Created() {
    animator = settings.animator ? settings.animator.Get() : Component::Find<Animator>(In::Children, WithInactive);
    FindParameters();
    AddFootsteps();
    AddSmokeTrail();
    homePosition = node->Transform().WorldPosition();
    homeRotation = node->Transform().WorldRotation();
}

void StagePerformer::Frame() { UpdateAura(); }

void StagePerformer::FindParameters() {
    if (!animator) return;
    const auto find = [this](const std::string& name, ParameterKind kind) {
        if (name.empty()) return false;
        if (animator->Has(name, kind)) return true;
        Log::Warning("[Stage] Parametre '" + name + "' absent de l'Animator de '" + node->name +
                     "' : cette partie de l'animation restera muette.");
        return false;
    };
    hasSpeed = find(settings.speedFloat, ParameterKind::Number);
    hasWalking = find(settings.walkingBool, ParameterKind::Number);
    hasTrigger = find(settings.performingTrigger, ParameterKind::Trigger);
}

// ---- Walking ----

Routine<bool> StagePerformer::WalkTo(Ref<Node> target) { return Go(this, target, false); }
Routine<bool> StagePerformer::WalkHome() { return Go(this, nullptr, true); }

// Belongs to no object: whoever waits goes on when the character is gone.
Routine<bool> StagePerformer::Go(Ref<StagePerformer> who, Ref<Node> target, bool isHome) {
    if (!who || (!isHome && !target)) co_return false;
    const Vec3 to = isHome ? who->homePosition : target->Transform().WorldPosition();
    const Quaternion facing = isHome ? who->homeRotation : target->Transform().WorldRotation();
    if (!isHome) who->isAway = true;
    const int walk = who->BeginWalk();
    while (who && who->walk == walk && who->StepTo(to)) co_await NextFrame();
    while (who && who->walk == walk && who->TurnTowards(facing)) co_await NextFrame();
    if (!who || who->walk != walk) co_return false;
    who->node->Transform().SetWorldRotation(facing);
    if (isHome) who->isAway = false;
    co_return true;
}

int StagePerformer::BeginWalk() {
    StopReveal();
    SetWalking(true);
    ResetFootsteps();
    return ++walk;
}

bool StagePerformer::StepTo(Vec3 to) {
    Transform& place = node->Transform();
    const Vec3 here = place.WorldPosition();
    const Vec3 way{to.x - here.x, 0, to.z - here.z};
    const float distance = way.Length();
    if (distance <= settings.arriveDistance) {
        place.SetWorldPosition({to.x, here.y, to.z});
        SetWalking(false);
        return false;
    }
    const auto seconds = static_cast<float>(world->delta);
    place.SetWorldRotation(
        RotateTowards(place.WorldRotation(), Quaternion::Looking(way), settings.turnSpeedDegrees * seconds));
    place.SetWorldPosition(here + way * std::min(settings.moveSpeed * seconds / distance, 1.0f));
    TickFootsteps();
    return true;
}

bool StagePerformer::TurnTowards(Quaternion facing) {
    Transform& place = node->Transform();
    if (AngleBetween(place.WorldRotation(), facing) <= 0.5f) return false;
    const float most = settings.turnSpeedDegrees * static_cast<float>(world->delta);
    place.SetWorldRotation(RotateTowards(place.WorldRotation(), facing, most));
    return true;
}

void StagePerformer::SnapHome() {
    ++walk;
    node->Transform().SetWorldPosition(homePosition);
    node->Transform().SetWorldRotation(homeRotation);
    SetWalking(false);
    CancelPerform();
    isAway = false;
}

void StagePerformer::SetWalking(bool on) {
    isWalking = on;
    if (hasSpeed) animator->SetNumber(settings.speedFloat, on ? settings.moveAnimSpeed : 0, settings.speedDampSeconds);
    if (hasWalking) animator->SetNumber(settings.walkingBool, on ? 1 : 0);
    for (const Ref<ParticleSystem>& trail : smoke) {
        if (!trail) continue;
        if (on)
            trail->Play(true);
        else
            trail->Stop(true);
    }
}

void StagePerformer::AddSmokeTrail() {
    Node* trail = settings.smokeTrailTemplate ? settings.smokeTrailTemplate(node) : nullptr;
    if (!trail) return;
    trail->name = "SmokeTrail";
    trail->Transform().SetPosition(settings.smokeOffset);
    trail->Transform().SetRotation({});
    for (ParticleSystem* particles : trail->FindAll<ParticleSystem>(In::Children, WithInactive)) {
        particles->StopAndClear(true);
        smoke.emplace_back(particles);
    }
}

// ---- Footsteps ----

void StagePerformer::AddFootsteps() {
    footsteps = node->Add<AudioSource>();
    AudioManager::RouteToSfx(footsteps);
    const float near = std::max(1.0f, settings.footstepAudibleRadius);
    footsteps->SetSpace(
        {.part = settings.footstepSpatialBlend, .nearDistance = near, .farDistance = std::max(near + 1, 40.0f)});
    node->Add<SoundPlace>(footsteps);
}

std::int64_t StagePerformer::StepIndex() const {
    if (!animator || settings.stepsPerCycle <= 0) return 0;
    return static_cast<std::int64_t>(
        std::floor((animator->NormalisedTime() - settings.stepCycleOffset) * settings.stepsPerCycle));
}

void StagePerformer::ResetFootsteps() {
    stepTimer = settings.secondsPerStep / 2;
    lastStep = StepIndex();
}

void StagePerformer::TickFootsteps() {
    if (animator) {
        const std::int64_t step = StepIndex();
        if (step > lastStep) PlayFootstep();
        lastStep = step;  // it falls when the animator turns to something else
    } else if (settings.secondsPerStep > 0) {
        stepTimer -= static_cast<float>(world->delta);
        if (stepTimer > 0) return;
        stepTimer += settings.secondsPerStep;
        if (stepTimer <= 0) stepTimer = settings.secondsPerStep;
        PlayFootstep();
    }
}

// The ones that all share, read when the first is heard.
static const std::vector<AudioClipRef>& SharedFootsteps() {
    static const std::vector<AudioClipRef> clips = [] {
        std::vector<AudioClipRef> found;
        for (const std::string& path : Resources::All(StagePerformer::FootstepsResourceFolder, {".wav", ".ogg"}))
            if (AudioClipRef clip = LoadAudioClip(path)) found.push_back(std::move(clip));
        if (found.empty())
            Log::Info("[Stage] Aucun bruit de pas dans '" + std::string(StagePerformer::FootstepsResourceFolder) +
                      "'. Les deplacements resteront muets.");
        return found;
    }();
    return clips;
}

void StagePerformer::PlayFootstep() {
    const std::vector<AudioClipRef>& clips =
        settings.footstepClips.empty() ? SharedFootsteps() : settings.footstepClips;
    if (clips.empty()) return;
    const auto drawn = static_cast<std::size_t>(Draw({0, static_cast<float>(clips.size())}));
    const AudioClipRef& clip = clips[std::min(drawn, clips.size() - 1)];
    if (!clip) return;
    footsteps->SetPitch(Draw(settings.footstepPitch));
    const Ref<AudioManager> audio = AudioManager::Instance();
    footsteps->PlayOneShot(clip, settings.footstepVolume * (audio ? audio->SfxVolume() : 1));
}

// ---- The aura ----

void StagePerformer::SetAura(int index) {
    if (hasSetAura && aura == index && auraEffect) return;
    hasSetAura = true;
    aura = index;
    if (auraEffect) auraEffect->Destroy();
    auraEffect = nullptr;
    auraSources.clear();
    const AuraCatalog* auras = index >= 0 ? AuraCatalog::Instance() : nullptr;
    const AuraEntry* entry = auras ? auras->At(index) : nullptr;
    if (!entry || !entry->HasEffect()) return;
    auraEffect = AuraEffect::Add(node, entry->Effect(), entry->offset);
    if (!auraEffect) return;
    for (ParticleSystem* particles : auraEffect->FindAll<ParticleSystem>(In::Children, WithInactive))
        auraSources.emplace_back(particles);
    auraLevel = 0;
    auraLitUntil = 0;
    ApplyAuraLevel();
}

void StagePerformer::UpdateAura() {
    if (!auraEffect) return;
    const float target = isWalking || world->time < auraLitUntil ? 1 : 0;
    if (AreClose(auraLevel, target)) return;
    const auto seconds = static_cast<float>(world->delta);
    const float step = settings.auraFadeSeconds > 0.001f ? seconds / settings.auraFadeSeconds : 1;
    auraLevel = target > auraLevel ? std::min(auraLevel + step, target) : std::max(auraLevel - step, target);
    ApplyAuraLevel();
}

void StagePerformer::ApplyAuraLevel() {
    for (const Ref<ParticleSystem>& source : auraSources)
        if (source) source->rateScale = auraLevel;
    if (auraSources.empty()) auraEffect->SetActive(auraLevel > 0.5f);
}

void StagePerformer::ReportAuraScore(int score) {
    if (score >= settings.auraScoreThreshold) auraLitUntil = world->time + std::max(settings.auraScoreSeconds, 0.0f);
}

// ---- What is the player's own ----

static float UnitHash(std::uint32_t value, std::uint32_t constant) {
    std::uint32_t h = (value ^ constant) * 16777619U;
    h = (h ^ (h >> 13)) * 0x85EBCA77U;
    h ^= h >> 16;
    return static_cast<float>(h % 100000) / 100000;
}

void StagePerformer::ApplyVariation(int rank) {
    if (!settings.varyAnimation || !animator) return;
    const auto value = static_cast<std::uint32_t>(rank);
    const Range speeds = settings.animationSpeedRange;
    animator->speed = speeds.least + UnitHash(value, StageMeasures::SpeedVariation) * (speeds.most - speeds.least);
    animator->phase = UnitHash(value, StageMeasures::PhaseVariation);
    animator->Restart();
}

bool StagePerformer::PlayRevealAnimation() {
    const RevealAnimationCatalog* reveals = revealAnimation >= 0 ? RevealAnimationCatalog::Instance() : nullptr;
    const RevealAnimationEntry* entry = reveals ? reveals->At(revealAnimation) : nullptr;
    if (!entry || entry->Clip().empty()) return false;
    StopReveal();
    reveal = RevealAnimationPlayer::Play(node, entry);
    return reveal && reveal->Playing();
}

void StagePerformer::Perform() {
    if (!PlayRevealAnimation() && hasTrigger) animator->SetTrigger(settings.performingTrigger);
}

void StagePerformer::CancelPerform() {
    StopReveal();
    if (hasTrigger) animator->ResetTrigger(settings.performingTrigger);
}

void StagePerformer::StopReveal() {
    if (reveal) reveal->Stop();
    reveal = nullptr;
}

Node* StagePerformer::CloseUpTarget() {
    Node* wanted = settings.closeUpTarget;
    if (!wanted) return node;
    for (const Node* above = wanted; above; above = above->Parent())
        if (above == node) return wanted;
    if (!std::exchange(hasWarnedOfTarget, true))
        Log::Warning("[Stage] '" + node->name + "' a une doriv de gros plan qui ne lui appartient pas ('" +
                     wanted->name +
                     "', hors de sa hierarchie) : elle vient d'un autre modele et cadrerait l'origine du monde. La "
                     "racine est utilisee a la place ; 'TOVRIK/Stage/Cabler la montee au micro' la recable.");
    return node;
}

}  // namespace tovrik
