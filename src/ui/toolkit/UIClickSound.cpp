#include "ui/toolkit/UIClickSound.h"

#include "core/audio/AudioManager.h"
#include "engine/base/Log.h"
#include "engine/interface/Interface.h"

namespace tovrik {

void UIClickSound::OnSingletonAwake() {
    node->name = "[UIClickSound]";
    clip = LoadAudioClip(ResourcePath);
    if (!clip) {
        Log::Warning(
            "[UI] Aucun bruitage de clic : deposer un fichier audio dans "
            "Assets/Tovrik/Resources/Audio/UIClick.wav (ou .ogg). Les boutons resteront muets.");
        return;
    }
    OnUntilDestroyed(interface->Pressed, [this] {
        if (const Ref<AudioManager> audio = AudioManager::Instance()) audio->PlaySfx(clip, Volume);
    });
}

}  // namespace tovrik
