// What the audience throws at a performer: roses after a great take, tomatoes after a bad one. Every device throws at
// the same performers; how many and which way is up to each.
#pragma once
#include <map>
#include <memory>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Tween.h"
#include "engine/sound/AudioClip.h"
#include "engine/space/ParticleSystem.h"
#include "engine/space/ThrownBody.h"
#include "gameplay/PlayerRecording.h"
#include "gameplay/TovrikPlayer.h"

namespace tovrik {

class AudioSource;
class PlayerStage;
class RoundController;
class StagePerformer;
struct Material;

class StageThrow final : public Component {
public:
    using Template = Node* (*)(Node* parent);  // builds a child there
    struct Count {
        int least = 8, most = 14;
    };

    struct Volley {
        float chance = 1;                       // that anything is thrown
        Template projectileTemplate = nullptr;  // none: a coloured ball
        float scale = 1;
        Colour fallbackColor{};
        Count count{};
        Range interval{0.04f, 0.13f};                        // seconds between two
        Range throwDistance{5, 8}, throwHeight{0.8f, 2.2f};  // metres, of the throwers from the performer
        float spreadDegrees = 70;                            // of the audience, seen from the performer
        Range travelSeconds{0.45f, 0.75f};
        float aimRadius = 0.7f, aimHeight = 1.1f;   // metres, about the performer
        Range spinSpeed{1.5f, 4};                   // turns a second
        float groundOffset = 0.08f;                 // metres above the performer's feet, of what has landed
        bool vanishOnImpact = false;                // else it slides, lies there, and shrinks away
        float slideSeconds = 0, slideKeep = 0.35f;  // the part of its speed that it slides with
        float dwellSeconds = 0.6f, shrinkSeconds = 0.3f;
        std::vector<Template> impacts{};
        std::vector<AudioClipRef> impactClips{};
        float impactScale = 1;
    };
    static Volley Tomatoes();
    static Volley Roses();

    struct Settings {
        int roseThreshold = 90, tomatoThreshold = 40;  // the lowest score for roses, the highest for tomatoes
        float delaySeconds = 0.9f;
        Volley tomatoes = Tomatoes(), roses = Roses();
        float fallbackSize = 0.22f;  // metres across, of the ball
        float maxLifeSeconds = 8;    // in the air
        float impactLifeSeconds = 3;
        float impactVolume = 0.55f;
        Range impactPitch{0.88f, 1.15f};
        int impactVoices = 6;  // sounds of impacts at the same time
        Ref<RoundController> roundController{};
        Ref<PlayerStage> stage{};  // both: none: the scene's
    };
    explicit StageThrow(Settings s) : settings(std::move(s)) {}

    // The velocity at `start` of what is to be at `aim` after so many seconds.
    static Vec3 Ballistic(Vec3 start, Vec3 aim, float seconds);

private:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void OnScored(const TovrikPlayerRef& player, const PlayerRecording& take);
    float Draw(const TovrikPlayerRef& player, const PlayerRecording& take) const;
    Routine<> ThrowRoutine(TovrikPlayerRef player, const Volley* volley);

    struct Flight {
        Ref<Node> projectile;
        Ref<ThrownBody> body;
        Ref<Tween> spin;
        float ground = 0;
    };
    void Launch(const StagePerformer& performer, const Volley& volley);
    Node* Build(const Volley& volley);
    std::shared_ptr<Material> Tint(const Volley& volley);
    Routine<> SettleRoutine(Flight flight, const Volley* volley);
    Routine<> Slide(Ref<Node> projectile, Vec3 carried, const Volley* volley);
    void Shrink(Node* projectile, const Volley& volley);
    void Impact(Vec3 at, const Volley& volley);
    void Splat(const Volley& volley);
    void Discard(Ref<Node> object);

    Settings settings;
    std::vector<Ref<Node>> live;  // all that flies, lies or splashes
    std::map<const Volley*, std::shared_ptr<Material>> materials;
    Ref<Task> pending;
    std::vector<AudioSource*> voices;
    std::size_t nextVoice = 0;
};

}  // namespace tovrik
