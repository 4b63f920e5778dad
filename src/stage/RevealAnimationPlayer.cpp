#include "stage/RevealAnimationPlayer.h"

#include <algorithm>
#include <cmath>

#include "core/choices/RevealAnimationCatalog.h"
#include "engine/base/Log.h"
#include "engine/scene/Transform.h"
#include "engine/scene/World.h"

namespace tovrik {

RevealAnimationPlayer* RevealAnimationPlayer::Play(Node* character, const RevealAnimationEntry* entry, bool loop,
                                                   float loopPause) {
    if (!character || !entry || entry->Clip().empty()) return nullptr;
    auto* player = character->Find<RevealAnimationPlayer>(In::Self, WithInactive);
    if (!player) player = character->Add<RevealAnimationPlayer>();
    player->Begin(*entry, loop, loopPause);
    return player;
}

void RevealAnimationPlayer::Begin(const RevealAnimationEntry& next, bool loop, float pause) {
    Stop();
    animator = Find<Animator>(In::Children, WithInactive);
    if (!animator) {
        Log::Warning("[Reveal] '" + node->name + "' n'a pas d'Animator : l'animation '" + next.Id() +
                     "' ne peut pas etre jouee.");
        return;
    }
    clip = animator->GetModel().FindClip(next.Clip());
    if (!clip) return;  // this model can't do it
    entry = &next;
    loops = loop;
    loopPause = std::max(pause, 0.0f);
    baseHeight = node->Transform().Position().y;
    SetEnabled(true);
    StartClip();
}

void RevealAnimationPlayer::StartClip() {
    isPausing = false;
    animator->Play(clip, entry->PlaybackSpeed(), loops && loopPause <= 0);
}

void RevealAnimationPlayer::Release() {
    if (animator && clip && animator->PlayingClip() == clip.get()) animator->StopClip();
    SetHeight(0);
}

void RevealAnimationPlayer::SetHeight(float above) {
    Vec3 place = node->Transform().Position();
    place.y = baseHeight + above;
    node->Transform().SetPosition(place);
}

void RevealAnimationPlayer::Stop() {
    if (entry) Release();
    entry = nullptr;
    clip = nullptr;
    isPausing = false;
}

void RevealAnimationPlayer::LateFrame() {
    if (!entry) return;
    if (isPausing) {
        pauseLeft -= static_cast<float>(world->delta);
        if (pauseLeft <= 0) StartClip();
        return;
    }
    if (!animator || animator->PlayingClip() != clip.get()) {  // it has ended, or gave way to another
        if (!animator || !loops) return Stop();
        Release();
        isPausing = true;
        pauseLeft = loopPause;
        return;
    }
    if (!entry->Jumps()) return;
    const double seconds = animator->ClipTime();
    SetHeight(entry->HeightAt(static_cast<float>(clip->length > 0 ? std::fmod(seconds, clip->length) : seconds)));
}

}  // namespace tovrik
