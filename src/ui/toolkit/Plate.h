// Plate: the thick, outlined piece of plastic that buttons, chips and bubbles are made of.
#pragma once
#include "engine/interface/Rect.h"
#include "ui/toolkit/Look.h"

namespace tovrik {

struct PlateSettings {
    Colour colour = Look::Paper;
    float radius = 30;
    float lip = 0;      // how much of its lower side one sees
    float sunk = 0;     // 0 to 1: pressed down by the height of its lip
    float outline = 5;  // of ink; 0: none
    float shadow = 8;   // how far below it lies what it stands on; 0: none
    bool shines = true;
    float tail = 0;  // above 0: a speech bubble whose tail, this long, points down at `tailAt`, in parts of its width
    float tailAt = 0.2f;
    bool operator==(const PlateSettings&) const = default;
};

class Plate final : public PartWith<PlateSettings> {
public:
    using PartWith::PartWith;
    void PaintBehind(Painter& painter) override;
    void Paint(Painter& painter) override;

private:
    void Refresh() override { rect->Repaint(); }
    Box Body() const;  // without what sinking takes away
};

}  // namespace tovrik
