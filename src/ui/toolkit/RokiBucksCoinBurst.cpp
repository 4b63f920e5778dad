#include "ui/toolkit/RokiBucksCoinBurst.h"

#include <algorithm>

#include "backend/RokiBucksIcons.h"
#include "core/audio/AudioManager.h"
#include "engine/base/Format.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/RectTweens.h"
#include "engine/interface/Widgets.h"
#include "engine/sound/AudioClip.h"

namespace tovrik {

// As a child's position, from the middle of `root`.
static Vec2 MiddleOf(const Rect* rect, const Rect* root) {
    const Vec2 point = rect->OnScreen().Out(rect->Bounds().At(Align::Centre));
    return root->OnScreen().In(point) - root->Bounds().At(Align::Centre);
}

void RokiBucksCoinBurst::Play(Rect* root, const Rect* from, const Rect* to, int amount,
                              const std::function<void()>& onEachArrival, bool playSound) {
    const std::string icon = RokiBucksIcons::Currency();
    if (icon.empty()) {
        if (onEachArrival) onEachArrival();
        return;
    }
    if (playSound)
        if (const Ref<AudioManager> audio = AudioManager::Instance()) audio->PlaySfx(LoadAudioClip("Audio/WinSound"));
    root->Rebuild();  // where it has only just opened
    const Vec2 start = MiddleOf(from, root), end = MiddleOf(to, root);
    const int count = std::clamp(amount / RokiBucksPerCoin, 1, MaxCoins);
    Canvas* const sky = AddCanvas(root->node, "Coins", {.order = SortingOrder});
    sky->rect->Edit()->blocksPointers = false;
    for (int i = 0; i < count; ++i) {
        Rect* const coin =
            Add<Image>(sky, Format("Coin{0}", i),
                       {.picture = Pictures::Load(icon), .aspect = Aspect::Keep, .catchesPointer = false},
                       {.at = {.position = start, .sizeDelta = {CoinSize, CoinSize}, .scale = {0, 0}}})
                ->rect;
        const float height = (40 + 18 * static_cast<float>(i)) * (i % 2 == 0 ? 1.0f : -1.0f);
        const float aside = (static_cast<float>(i) - static_cast<float>(count - 1) / 2) * 60;
        Sequence(coin, {.realTime = true})
            .Wait(i * StaggerSeconds)
            .Append(ScaleTo(coin, 1.15f, {.seconds = 0.16, .ease = Ease::OutBack}))
            .Append(ScaleTo(coin, 1, {.seconds = 0.08}))
            .Append(MoveTo(coin, start + (end - start) * 0.5f + Vec2{aside, height}, {.seconds = FlightSeconds * 0.45}))
            .Append(MoveTo(coin, end, {.seconds = FlightSeconds * 0.55, .ease = Ease::InQuad}))
            .Append(ScaleTo(coin, 0, {.seconds = 0.14, .ease = Ease::InBack}))
            .Call([coin, sky, onEachArrival, isLast = i + 1 == count] {
                if (onEachArrival) onEachArrival();
                (isLast ? sky->node : coin->node)->Destroy();
            });
    }
}

}  // namespace tovrik
