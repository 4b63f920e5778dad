// Lets the local player choose the wheel's victim by pointing at a character on the stage. It sits beside the cast.
#pragma once
#include <optional>
#include <set>
#include <string>

#include "engine/interface/Geometry.h"
#include "engine/scene/Component.h"
#include "engine/sound/AudioClip.h"
#include "gameplay/TovrikPlayer.h"

namespace tovrik {

class Camera;
class PlayerHighlight;
class PlayerStage;
class RoundController;
class StagePerformer;

struct WheelTargetingSettings {
    Ref<RoundController> round{};  // none: the scene's
    Ref<Camera> pointer{};         // none: the main one
    float rayDistance = 60;        // metres from the camera at most
    AudioClipRef pickClip{};
    float pickVolume = 0.9f;
};

class WheelTargeting final : public Component {
public:
    explicit WheelTargeting(WheelTargetingSettings s = {}) : settings(std::move(s)) {}

    // A character was pressed while nobody is to be chosen, and no wheel stands before the cast.
    Event<TovrikPlayerRef> CharacterPressed;

private:
    void Created() override;
    void Enabled() override;
    void Disabled() override { EndTargeting(); }
    void Frame() override;

    struct Pointed {
        StagePerformer* performer = nullptr;
        TovrikPlayerRef player;
    };
    Pointed PerformerUnder(Vec2 screenPoint) const;
    void EndTargeting();
    void Highlight(StagePerformer* performer);

    WheelTargetingSettings settings;
    Ref<PlayerStage> stage;
    std::set<std::string> candidates;
    Ref<PlayerHighlight> hovered;
    bool isActive = false;
    std::optional<Vec2> pressedAt;  // since the last frame
};

}  // namespace tovrik
