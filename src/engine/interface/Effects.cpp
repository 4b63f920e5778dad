#include "engine/interface/Effects.h"

#include "engine/interface/Image.h"
#include "engine/interface/Shapes.h"
#include "engine/scene/Callback.h"

namespace tovrik {

// Everything the rect shows, except its effects, in one colour.
static void PaintCopy(Painter& painter, const Part& effect, Colour colour, Vec2 offset) {
    Frame2D axes = painter.axes;
    painter.axes.origin = axes.Out(offset);
    painter.silhouette = colour;
    for (Part* part : effect.rect->Parts())
        if (!dynamic_cast<const Shadow*>(part) && !dynamic_cast<const Outline*>(part))
            CallGuarded("painting", [&] { part->Paint(painter); });
    painter.silhouette.reset();
    painter.axes = axes;
}

void Shadow::PaintBehind(Painter& painter) {
    if (settings.kind == ShadowKind::Drop) PaintCopy(painter, *this, settings.colour, settings.offset);
    if (settings.kind != ShadowKind::Soft) return;
    float reach = settings.blur + settings.grow;
    Box box = rect->Bounds();
    box = {box.min + settings.offset - Vec2{reach, reach}, box.max + settings.offset + Vec2{reach, reach}};
    PaintSlices(painter, Shapes::SoftBox(int(settings.radius + settings.grow), int(settings.blur)), box,
                settings.colour);
}

void Shadow::Paint(Painter& painter) {
    if (settings.kind != ShadowKind::Inset) return;
    PaintSlices(painter, Shapes::InnerShadow(int(settings.radius), int(settings.blur), int(-settings.offset.y)),
                rect->Bounds(), settings.colour);
}

void Outline::PaintBehind(Painter& painter) {
    constexpr float slanted = 0.7071f;
    for (Vec2 way : {Vec2{1, 0}, Vec2{slanted, slanted}, Vec2{0, 1}, Vec2{-slanted, slanted}, Vec2{-1, 0},
                     Vec2{-slanted, -slanted}, Vec2{0, -1}, Vec2{slanted, -slanted}})
        PaintCopy(painter, *this, settings.colour, way * settings.width);
}

}  // namespace tovrik
