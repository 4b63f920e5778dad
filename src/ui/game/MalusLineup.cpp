#include "ui/game/MalusLineup.h"

#include "core/audio/AudioManager.h"
#include "engine/interface/Image.h"
#include "engine/interface/RectTweens.h"
#include "ui/toolkit/RoundedSprite.h"

namespace tovrik {

MalusLineup* MalusLineup::Create(Rect* parent, AudioClipRef popClip) {
    Rect* body = AddRect(parent, "MalusLineup",
                         {.at = At(Align::Bottom, {0, PlateSize}, {0, BottomMargin}),
                          .ignoreLayout = true,
                          .alpha = 0,
                          .interactable = false,
                          .blocksPointers = false});
    auto* lineup = body->node->Add<MalusLineup>();
    lineup->popClip = std::move(popClip);
    body->node->SetActive(false);
    return lineup;
}

void MalusLineup::Clear() {
    for (const Ref<Rect>& plate : std::exchange(plates, {}))
        if (plate) plate->node->Destroy();
}

void MalusLineup::AddPlate(const WheelSlot& slot, float x) {
    auto* plate = Add<Image>(node, ToString(slot.malus), {.tint = Rgb(0x1B142B, 216.0f / 255), .catchesPointer = false},
                             {.at = {.position = {x, 0}, .sizeDelta = {PlateSize, PlateSize}}});
    plate->node->Add<RoundedBacking>();
    if (!slot.icon.empty())
        Add<Image>(plate, "Icon",
                   {.picture = Pictures::Load(slot.icon), .aspect = Aspect::Keep, .catchesPointer = false},
                   {.at = Fill(14)});
    plate->node->SetActive(false);
    plates.emplace_back(plate->rect);
}

void MalusLineup::Pop(Rect* plate) {
    plate->node->SetActive(true);
    plate->Edit()->at.scale = {0, 0};
    ScaleTo(plate, 1, {.seconds = PopSeconds, .ease = Ease::OutBack, .realTime = true});
    if (const Ref<AudioManager> audio = AudioManager::Instance()) audio->PlaySfx(popClip);
}

namespace {

// However a routine ends, this node is inactive afterwards.
struct InactiveAtEnd {
    Ref<Node> node;
    explicit InactiveAtEnd(Node* n) : node(n) {}
    InactiveAtEnd(const InactiveAtEnd&) = delete;
    ~InactiveAtEnd() {
        if (node) node->SetActive(false);
    }
};

}  // namespace

Routine<> MalusLineup::Play(WheelSlots slots, float seconds) {
    Clear();
    std::erase_if(slots, [](const WheelSlotRef& slot) { return !slot->NeedsTarget(); });
    if (slots.empty()) co_return;
    const auto count = static_cast<float>(slots.size());
    for (float i = 0; const WheelSlotRef& slot : slots)
        AddPlate(*slot, (i++ - (count - 1) / 2) * (PlateSize + Spacing));

    const InactiveAtEnd hiding(node);
    node->SetActive(true);
    node->rect->SetAlpha(1);
    const float fade = std::min(0.25f * seconds, FadeSeconds);
    const float step = slots.size() == 1 ? 0 : std::max(seconds - fade - PopSeconds, 0.01f) / count;
    for (std::size_t i = 0; i < plates.size(); ++i) {
        if (plates[i]) Pop(plates[i]);
        if (step > 0) co_await RealSeconds(step);
    }
    if (const float rest = seconds - step * count - fade; rest > 0) co_await RealSeconds(rest);
    FadeTo(node->rect, 0, {.seconds = fade, .ease = Ease::InQuad, .realTime = true});
    co_await RealSeconds(fade);
}

}  // namespace tovrik
