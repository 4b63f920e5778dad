#include "stage/StageThrow.h"

#include <algorithm>
#include <numbers>
#include <utility>

#include "core/audio/AudioManager.h"
#include "engine/base/Numbers.h"
#include "engine/base/SeededRandom.h"
#include "engine/scene/Transform.h"
#include "engine/scene/World.h"
#include "engine/space/Camera.h"
#include "engine/space/MeshRenderer.h"
#include "engine/space/Rays.h"
#include "gameplay/RoundController.h"
#include "stage/PlayerStage.h"

namespace tovrik {

StageThrow::Volley StageThrow::Tomatoes() {
    return {.chance = 0.5f, .fallbackColor = {0.78f, 0.09f, 0.06f, 1}, .vanishOnImpact = true};
}

StageThrow::Volley StageThrow::Roses() {
    return {.chance = 0.8f,
            .scale = 0.05f,
            .fallbackColor = {0.93f, 0.24f, 0.45f, 1},
            .count = {5, 9},
            .interval = {0.1f, 0.22f},
            .throwDistance = {4, 6.5f},
            .throwHeight = {1.2f, 2.4f},
            .travelSeconds = {1, 1.5f},
            .aimRadius = 0.9f,
            .spinSpeed = {0.15f, 0.5f},
            .slideSeconds = 0.8f,
            .slideKeep = 0.45f,
            .dwellSeconds = 2.2f,
            .shrinkSeconds = 0.5f};
}

static float Any(Range range) { return Chance::Range(range.least, range.most); }

static Vec3 AnyDirection() {
    const float height = Chance::Range(-1.0f, 1.0f), around = std::sqrt(1 - height * height);
    const float angle = Chance::Range(0.0f, 2 * std::numbers::pi_v<float>);
    return {std::cos(angle) * around, height, std::sin(angle) * around};
}

static std::size_t AnyIndex(std::size_t count) {
    return static_cast<std::size_t>(Chance::Range(0, static_cast<int>(count)));
}

void StageThrow::Created() {
    if (!settings.roundController) settings.roundController = world->Find<RoundController>();
    if (!settings.stage) settings.stage = world->Find<PlayerStage>();
    for (int i = 0; i < std::max(1, settings.impactVoices); ++i) {
        voices.push_back(node->Add<AudioSource>());
        AudioManager::RouteToSfx(voices.back());
    }
}

void StageThrow::Enabled() {
    if (!settings.roundController) return;
    On(settings.roundController->Scored,
       [this](const TovrikPlayerRef& player, const PlayerRecordingRef& take, const ScoreResult&) {
           if (player && take) OnScored(player, *take);
       });
}

void StageThrow::Disabled() {
    Stop(pending);
    for (const Ref<Node>& object : std::exchange(live, {}))
        if (object) object->Destroy();
}

// ---- Whether and when ----

void StageThrow::OnScored(const TovrikPlayerRef& player, const PlayerRecording& take) {
    const int score = take.EffectiveScore();
    const Volley* volley = score >= settings.roseThreshold     ? &settings.roses
                           : score <= settings.tomatoThreshold ? &settings.tomatoes
                                                               : nullptr;
    if (!volley || Draw(player, take) > volley->chance) return;
    Stop(pending);
    pending = Start(ThrowRoutine(player, volley));
}

float StageThrow::Draw(const TovrikPlayerRef& player, const PlayerRecording& take) const {
    const RoundController* round = settings.roundController;
    return round ? round->SharedDraw(StageMeasures::ThrowSalt, player, take.roundIndex) : Chance::Value();
}

Routine<> StageThrow::ThrowRoutine(TovrikPlayerRef player, const Volley* volley) {
    if (settings.delaySeconds > 0) co_await Seconds(settings.delaySeconds);
    const Ref<StagePerformer> performer = settings.stage ? settings.stage->GetPerformer(player->id) : nullptr;
    const int total = Chance::Range(volley->count.least, volley->count.most + 1);
    for (int thrown = 0; thrown < total && performer; ++thrown) {
        Launch(*performer, *volley);
        co_await Seconds(Any(volley->interval));
    }
}

static Vec3 TowardsAudience(const StagePerformer& performer) {
    const Transform& place = performer.node->Transform();
    const Camera* camera = Camera::Main();
    Vec3 direction = camera ? camera->node->Transform().WorldPosition() - place.WorldPosition() : place.Forward();
    direction.y = 0;
    return direction.LengthSquared() < 0.001f ? Vec3::Forward : direction.Normalised();
}

// ---- In the air ----

Vec3 StageThrow::Ballistic(Vec3 start, Vec3 aim, float seconds) {
    const Vec3 fallen = Vec3::Up * (-0.5f * ThrownBody::Gravity * seconds * seconds);
    return (aim - start - fallen) * (1 / seconds);
}

void StageThrow::Launch(const StagePerformer& performer, const Volley& volley) {
    Node* projectile = Build(volley);
    if (!projectile) return;
    const float yaw = Chance::Range(-volley.spreadDegrees, volley.spreadDegrees) / 2;
    const Vec3 direction = Quaternion::About(Vec3::Up, yaw) * TowardsAudience(performer);
    const Vec3 origin = performer.node->Transform().WorldPosition();
    const Vec3 start = origin + direction * Any(volley.throwDistance) + Vec3::Up * Any(volley.throwHeight);
    const float angle = Chance::Range(0.0f, 2 * std::numbers::pi_v<float>);
    const float away = volley.aimRadius * std::sqrt(Chance::Value());
    const Vec3 aim = origin + Vec3{std::cos(angle) * away, volley.aimHeight, std::sin(angle) * away};
    projectile->Transform().SetWorldPosition(start);
    projectile->Transform().SetRotation(Quaternion::About(AnyDirection(), Chance::Range(0.0f, 360.0f)));

    auto* body = projectile->Find<ThrownBody>();
    if (!body) body = projectile->Add<ThrownBody>();
    body->velocity = Ballistic(start, aim, std::max(Any(volley.travelSeconds), 0.05f));
    live.emplace_back(projectile);
    const Ref<Tween> spin = TurnBy(projectile, AnyDirection(), Any(volley.spinSpeed) * 360,
                                   {.seconds = 1, .ease = Ease::Linear, .loops = Endless, .loop = Loop::Incremental});
    Start(SettleRoutine({projectile, body, spin, origin.y + volley.groundOffset}, &volley));
}

Node* StageThrow::Build(const Volley& volley) {
    if (!volley.projectileTemplate) {
        Node* ball = node->AddChild("Projectile");
        ball->Transform().SetScale(settings.fallbackSize);
        ball->Add<MeshRenderer>(Mesh::Sphere(), std::vector{Tint(volley)});
        return ball;
    }
    Node* projectile = volley.projectileTemplate(node);
    if (!projectile) return nullptr;
    if (!AreClose(volley.scale, 1)) projectile->Transform().SetScale(projectile->Transform().Scale() * volley.scale);
    // Nobody points at it, or is hidden by it from those who point.
    for (CapsuleTarget* target : projectile->FindAll<CapsuleTarget>(In::Children, WithInactive)) target->Destroy();
    return projectile;
}

std::shared_ptr<Material> StageThrow::Tint(const Volley& volley) {
    std::shared_ptr<Material>& material = materials[&volley];
    if (!material) {
        material = std::make_shared<Material>(MaterialKind::Toon, volley.fallbackColor);
        material->name = "Projectile (volee)";
    }
    return material;
}

// ---- On the floor ----

Routine<> StageThrow::SettleRoutine(Flight flight, const Volley* volley) {
    const double deadline = world->time + settings.maxLifeSeconds;
    const auto hasLanded = [&flight] {
        return flight.body && flight.body->velocity.y <= 0 &&
               flight.projectile->Transform().WorldPosition().y <= flight.ground;
    };
    while (flight.projectile && world->time < deadline && !hasLanded()) co_await NextFrame();
    if (!flight.projectile) co_return;
    if (flight.spin) flight.spin->Kill();
    const Vec3 carried = flight.body ? flight.body->velocity : Vec3{};
    if (flight.body) flight.body->isFrozen = true;
    Vec3 place = flight.projectile->Transform().WorldPosition();
    place.y = flight.ground;
    flight.projectile->Transform().SetWorldPosition(place);
    Impact(place, *volley);
    if (volley->vanishOnImpact) {
        Discard(flight.projectile);
        co_return;
    }
    co_await Slide(flight.projectile, carried, volley);
    if (flight.projectile) Shrink(flight.projectile, *volley);
}

// Slower and slower, until it rests.
Routine<> StageThrow::Slide(Ref<Node> projectile, Vec3 carried, const Volley* volley) {
    const Vec3 speed = Vec3{carried.x, 0, carried.z} * volley->slideKeep;
    for (float elapsed = 0; projectile && elapsed < volley->slideSeconds; co_await NextFrame()) {
        const auto seconds = static_cast<float>(world->delta);
        Transform& place = projectile->Transform();
        place.SetWorldPosition(place.WorldPosition() + speed * ((1 - elapsed / volley->slideSeconds) * seconds));
        elapsed += seconds;
    }
}

void StageThrow::Shrink(Node* projectile, const Volley& volley) {
    ScaleTo(projectile, 0.0f,
            {.seconds = volley.shrinkSeconds,
             .ease = Ease::InBack,
             .delay = volley.dwellSeconds,
             .done = [this, projectile = Ref<Node>(projectile)] { Discard(projectile); }});
}

void StageThrow::Impact(Vec3 at, const Volley& volley) {
    Splat(volley);
    if (volley.impacts.empty()) return;
    const Template build = volley.impacts[AnyIndex(volley.impacts.size())];
    Node* effect = build ? build(node) : nullptr;
    if (!effect) return;
    Transform& place = effect->Transform();
    place.SetWorldPosition(at);
    place.SetRotation(Quaternion::About(Vec3::Up, Chance::Range(0.0f, 360.0f)));
    if (!AreClose(volley.impactScale, 1)) place.SetScale(place.Scale() * volley.impactScale);
    live.emplace_back(effect);
    After(settings.impactLifeSeconds, [this, effect = Ref<Node>(effect)] { Discard(effect); });
}

void StageThrow::Splat(const Volley& volley) {
    if (volley.impactClips.empty()) return;
    const AudioClipRef& clip = volley.impactClips[AnyIndex(volley.impactClips.size())];
    if (!clip) return;
    AudioSource* voice = voices[nextVoice];
    nextVoice = (nextVoice + 1) % voices.size();
    const Ref<AudioManager> audio = AudioManager::Instance();
    voice->SetPitch(Any(settings.impactPitch));
    voice->PlayOneShot(clip, settings.impactVolume * (audio ? audio->SfxVolume() : 1));
}

void StageThrow::Discard(Ref<Node> object) {
    std::erase_if(live, [object](const Ref<Node>& other) { return !other || other == object; });
    if (object) object->Destroy();
}

}  // namespace tovrik
