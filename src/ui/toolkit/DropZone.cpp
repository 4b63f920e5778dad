#include "ui/toolkit/DropZone.h"

namespace tovrik {

void DropZone::Wire(Image* fill, DashedBorder* outline, Button* click, const DropZoneColours& colours) {
    background = fill;
    border = outline;
    button = click;
    settings = colours;
    Highlight(false);
}

bool DropZone::Contains(Vec2 screenPoint) const {
    return IsEnabled() && node->IsActive() && rect->Bounds().Contains(rect->OnScreen().In(screenPoint));
}

void DropZone::Started() {
    if (button) button->SetClick([this] { Clicked.Raise(); });
}

void DropZone::Disabled() {
    Stop(flashing);
    hovered = false;  // it won't hear of the pointer's leaving
}

void DropZone::Highlight(bool on) {
    if (background) background->SetTint(on ? settings.hoverFill : settings.idleFill);
    if (border) border->SetColor(on ? settings.hoverBorder : settings.idleBorder);
}

void DropZone::Handle(const PointerEvent& event) {
    hovered = event.kind == PointerKind::Enter;
    if (!flashing) Highlight(hovered);
}

void DropZone::Flash() {
    if (!IsEnabled() || !node->IsActive()) return;
    Stop(flashing);
    Highlight(true);
    flashing = AfterReal(0.45, [this] {
        flashing = nullptr;
        Highlight(hovered);
    });
}

}  // namespace tovrik
