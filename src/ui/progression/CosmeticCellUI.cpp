#include "ui/progression/CosmeticCellUI.h"

#include "engine/interface/Shapes.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Plate.h"
#include "ui/toolkit/Press.h"

namespace tovrik {

void CosmeticCellUI::Created() {
    button = node->Add<Button>(ButtonSettings{.pressed = {}});
    background =
        button->Also<Plate>({.colour = IdleTint, .radius = 14, .lip = 5, .outline = 0, .shadow = 0, .shines = false});
    button->Also<Press>({.hoverScale = 1.03f, .punch = 0.06f});
    AddParts();
    const auto addMark = [this](UiIcons::Kind kind, Colour colour) {
        constexpr float side = 34;
        Image* mark = CreatorUi::NewIcon(node, kind, side, colour);
        mark->rect->Edit()->at = At(Align::TopRight, {side, side}, {-12, -12});
        return mark;
    };
    check = addMark(UiIcons::Kind::Check, CreatorUi::Brand);
    padlock = addMark(UiIcons::Kind::Lock, Rgb(0xFFFFFF, 0.75f));
}

void CosmeticCellUI::Bind(const Picture& shown, const std::string& words, std::function<void()> pressed) const {
    picture->Edit()->picture = shown;
    picture->SetEnabled(shown.size.x > 0);
    text->SetText(words);
    button->SetClick(std::move(pressed));
}

void CosmeticCellUI::SetState(bool isChosen, bool isUnlocked) const {
    const bool isWorn = isChosen && isUnlocked;
    check->node->SetActive(isWorn);
    padlock->node->SetActive(!isUnlocked);
    background->Edit()->colour = isWorn ? ChosenTint : IdleTint;
    picture->SetTint(Rgb(0xFFFFFF, isUnlocked ? 1 : 0.35f));
    if (dimsText) text->rect->SetAlpha(isUnlocked ? 1 : 0.45f);
}

void CosmeticCellUI::SetOffered(bool isOffered) {
    if (!frame && !isOffered) return;
    if (!frame)
        frame = Add<Image>(node, "Frame",
                           {.picture = Shapes::Frame(14, 4), .tint = Look::Panel::Amber, .catchesPointer = false},
                           {.at = Fill({0, 0, 0, 5})});
    frame->node->SetActive(isOffered);
}

void SkinCellUI::AddParts() {
    Rect* window = AddRect(node, "Window", {.at = Fill({0, 0, 0, 5}), .clips = true, .clipRadius = 14});
    picture = Add<Image>(window, "Portrait", {.aspect = Aspect::Keep, .catchesPointer = false},
                         {.at = At(Align::Centre, {150, 150}, {0, 6})});
    text = Add<Label>(node, "Rank",
                      {.size = 22,
                       .bold = true,
                       .align = Align::Left,
                       .wrap = false,
                       .outline = {.colour = IdleTint, .width = 0.15f}},
                      {.at = At(Align::BottomLeft, {56, 32}, {12, 10})});
}

void AuraCellUI::AddParts() {
    constexpr float inset = 12;
    picture = Add<Image>(node, "Icon", {.aspect = Aspect::Keep, .catchesPointer = false},
                         {.at = At(Align::Top, {120, 120}, {0, -16})});
    Place below = Strip(Align::Bottom, 44);
    below.position.y = 16;
    below.sizeDelta.x = -2 * inset;
    text = Add<Label>(node, "Name",
                      {.size = 26,
                       .smallest = 14,
                       .colour = CreatorUi::TextColor,
                       .bold = true,
                       .align = Align::Centre,
                       .wrap = false,
                       .ellipsis = true,
                       .markup = false},
                      {.at = below});
    dimsText = true;
}

}  // namespace tovrik
