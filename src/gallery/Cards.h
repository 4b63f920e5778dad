// Titled cards in a grid: what most pages of the gallery are made of.
#pragma once
#include "engine/interface/Canvas.h"
#include "engine/interface/Effects.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Shapes.h"

namespace tovrik {

inline constexpr Colour Ink = Rgb(0x2B2D42), Accent = Rgb(0xFF8A3D), Quiet = Rgb(0x8D99AE), Paper = Rgb(0xF7F7FB);

class Cards {
public:
    Cards(Node* scene, Vec2 cell) {
        Canvas* canvas = AddCanvas(scene, "Canvas");
        Add<Image>(canvas, "Back", {.tint = Rgb(0x3D5A80)}, {.at = Fill()});
        grid = Add<Grid>(canvas, "Cards", {.padding = 30, .cell = cell, .spacing = {30, 30}, .align = Align::Centre},
                         {.at = Fill()});
    }
    Rect* Next(const char* title) {
        Rect* card = AddRect(grid, title);
        card->Also<Image>({.picture = Shapes::RoundedBox(24), .tint = Paper});
        card->Also<Shadow>(
            {.kind = ShadowKind::Soft, .colour = Rgb(0x000000, 0.4f), .offset = {0, -6}, .blur = 16, .radius = 24});
        Add<Label>(card, "Title", {.text = title, .size = 24, .colour = Quiet, .bold = true},
                   {.at = Fill({20, 20, 12, 0})});
        return AddRect(card, "Inside", {.at = Fill({20, 20, 50, 20})});
    }

private:
    Grid* grid;
};

}  // namespace tovrik
