#include "stage/FadingSound.h"

#include <algorithm>

#include "core/audio/AudioManager.h"

namespace tovrik {

void FadingSound::Created() {
    source = node->Add<AudioSource>();
    AudioManager::RouteToSfx(source);
}

void FadingSound::Play(const AudioClipRef& clip, const Course& course) {
    Stop();
    if (!clip) return;
    const float fadeIn = std::min(course.fadeIn, course.seconds / 2);
    const float fadeOut = std::min(course.fadeOut, course.seconds - fadeIn);
    const float hold = std::max(0.0f, course.seconds - fadeIn - fadeOut);
    const Ref<AudioManager> audio = AudioManager::Instance();
    const float loudest = course.volume * (audio ? audio->SfxVolume() : 1);
    source->SetPitch(std::max(course.pitch, 0.1f));
    source->SetVolume(0);
    source->SetClip(clip);
    source->Play();
    const auto show = [this](float volume) { source->SetVolume(volume); };
    fading = Sequence(this)
                 .Append(TweenValue(this, 0.0f, loudest, {.seconds = fadeIn, .ease = Ease::Linear}, show))
                 .Wait(hold)
                 .Append(TweenValue(this, loudest, 0.0f, {.seconds = fadeOut, .ease = Ease::Linear}, show))
                 .Call([this] { source->Stop(); });
}

void FadingSound::Stop() {
    if (fading) fading->Kill();
    source->Stop();
}

}  // namespace tovrik
