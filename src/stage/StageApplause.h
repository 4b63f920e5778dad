// Applause for as long as the cast comes in and is introduced.
#pragma once
#include "engine/scene/Component.h"
#include "engine/sound/AudioClip.h"

namespace tovrik {

class AudioSource;
class PlayerStage;

struct StageApplauseSettings {
    AudioClipRef applauseClip{};  // goes round
    float volume = 0.7f, fadeInSeconds = 0.35f, fadeOutSeconds = 1.6f;
    Ref<PlayerStage> stage{};  // none: the scene's
};

class StageApplause final : public Component {
public:
    explicit StageApplause(StageApplauseSettings s) : settings(std::move(s)) {}

private:
    void Created() override;
    void Frame() override;

    StageApplauseSettings settings;
    AudioSource* source = nullptr;
    float level = 0;
};

}  // namespace tovrik
