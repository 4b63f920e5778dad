// UIClickSound: every press on a button or a toggle that may be used clicks.
#pragma once
#include "engine/scene/PersistentSingleton.h"
#include "engine/sound/AudioClip.h"

namespace tovrik {

class UIClickSound final : public PersistentSingleton<UIClickSound> {
public:
    static constexpr const char* ResourcePath = "Audio/UIClick";
    static constexpr float Volume = 0.7f;
    static void Install() { Instance(); }  // once the first scene has loaded

private:
    void OnSingletonAwake() override;
    AudioClipRef clip;
};

}  // namespace tovrik
