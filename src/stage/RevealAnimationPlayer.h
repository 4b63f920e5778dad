// Plays a reveal animation on a character over everything else it does, once or again and again.
#pragma once
#include "engine/scene/Component.h"
#include "engine/space/Animator.h"

namespace tovrik {

struct RevealAnimationEntry;

class RevealAnimationPlayer final : public Component {
public:
    // On the character's own player, made when it has none. None, and nothing happens, without a character or a clip.
    // Whether it has begun, Playing tells: a character without an animator can't.
    static RevealAnimationPlayer* Play(Node* character, const RevealAnimationEntry* entry, bool loop = false,
                                       float loopPause = 0);
    void Stop();
    const RevealAnimationEntry* Playing() const { return entry; }  // none: idle

private:
    void LateFrame() override;
    void Destroyed() override { Stop(); }
    void Begin(const RevealAnimationEntry& next, bool loop, float pause);
    void StartClip();
    void Release();  // the character is its own again, at its own height
    void SetHeight(float above);

    const RevealAnimationEntry* entry = nullptr;
    Ref<Animator> animator;
    std::shared_ptr<const Clip> clip;
    bool loops = false, isPausing = false;
    float loopPause = 0, pauseLeft = 0, baseHeight = 0;
};

}  // namespace tovrik
