#include "ui/toolkit/LoadingRing.h"

#include "engine/interface/Canvas.h"
#include "ui/toolkit/Motions.h"
#include "ui/toolkit/UiIcons.h"

namespace tovrik {

static int OrderOf(const Node* node) {
    const auto* canvas = node->Find<Canvas>(In::Parents, WithInactive);
    return canvas ? canvas->Get().order : 0;
}

LoadingRing* LoadingRing::AttachTo(Label* label) {
    if (!label) return nullptr;
    Node* place = label->node->Child(ObjectName);
    if (!place) {
        place =
            AddRect(label, ObjectName, {.at = {.sizeDelta = {DefaultSize, DefaultSize}}, .ignoreLayout = true})->node;
        place->SetActive(false);
        place->Add<Canvas>(CanvasSettings{.order = OrderOf(label->node)});  // it turns: the panel isn't painted anew
        Rect* ring = AddRect(place, "Ring", {.at = Fill()});
        ring->Also<Image>(
            {.picture = UiIcons::Get(UiIcons::Kind::Ring), .tint = label->Get().colour, .catchesPointer = false});
        ring->node->Add<Spinner>();
    }
    auto* ring = place->Find<LoadingRing>(In::Self, WithInactive);
    if (!ring) ring = place->Add<LoadingRing>();
    ring->label = label;
    return ring;
}

void LoadingRing::Enabled() {
    if (label) Place();
}

void LoadingRing::LateFrame() {
    if (label && (label->Text() != measured || label->rect->Size() != measuredSize ||
                  label->Get().align != measuredAlign))  // it turns round with its language
        Place();
}

void LoadingRing::Place() {
    measured = label->Text();
    measuredSize = label->rect->Size();
    const LabelSettings& look = label->Get();
    measuredAlign = look.align;
    const Vec2 wished = label->PreferredSize(measuredSize.x), ring = node->rect->Size();
    const Vec2 text{std::min(wished.x - look.margins.Total(0), measuredSize.x),
                    std::min(wished.y - look.margins.Total(1), measuredSize.y)};
    const Vec2 half = measuredSize * 0.5f;

    const bool isRight = look.align.x == 1;
    float x = 0;
    if (look.align.x == 0) x = -half.x + look.margins.left + text.x / 2;
    if (isRight) x = half.x - look.margins.right - text.x / 2;
    x += (text.x / 2 + Gap + ring.x / 2) * (isRight ? -1.0f : 1.0f);
    const float most = std::max(half.x - ring.x / 2, 0.0f);

    float y = 0;
    if (look.align.y == 0) y = -half.y + look.margins.bottom + text.y / 2;
    if (look.align.y == 1) y = half.y - look.margins.top - text.y / 2;
    node->rect->SetPosition({std::clamp(x, -most, most), y});
}

}  // namespace tovrik
