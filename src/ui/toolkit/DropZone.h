// DropZone: a field onto which files can be dropped, or which can be clicked. Who owns it decides what to do with them.
#pragma once
#include "engine/interface/Widgets.h"
#include "ui/toolkit/DashedBorder.h"

namespace tovrik {

struct DropZoneColours {
    Colour idleFill = Rgb(0xFFFFFF, 0.02f), hoverFill = Rgb(0xFFFFFF, 0.06f);
    Colour idleBorder = Rgb(0xFFFFFF, 0.28f), hoverBorder{0.45f, 0.95f, 0.6f, 0.9f};
    bool operator==(const DropZoneColours&) const = default;
};

class DropZone final : public PartWith<DropZoneColours> {
public:
    using PartWith::PartWith;
    Event<> Clicked;

    // Any of them may be none.
    void Wire(Image* fill, DashedBorder* outline, Button* click, const DropZoneColours& colours);
    bool Contains(Vec2 screenPoint) const;
    void Flash();  // says that something was dropped

    bool Handles(PointerKind kind) const override { return kind == PointerKind::Enter || kind == PointerKind::Exit; }
    void Handle(const PointerEvent& event) override;

private:
    void Enabled() override { Highlight(false); }
    void Started() override;
    void Disabled() override;
    void Refresh() override { Highlight(hovered || flashing); }
    void Highlight(bool on);
    Ref<Image> background;
    Ref<DashedBorder> border;
    Ref<Button> button;
    Ref<Task> flashing;
    bool hovered = false;
};

}  // namespace tovrik
