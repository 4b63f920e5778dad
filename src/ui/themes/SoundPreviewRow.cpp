#include "ui/themes/SoundPreviewRow.h"

#include "engine/interface/Layout.h"
#include "engine/interface/Shapes.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

namespace P = Look::Panel;

static constexpr float Height = 100, Side = 76;

static Button* AddRound(Parent row, const char* name, UiIcons::Kind icon, Colour colour, Image*& glyph) {
    Button* button = Kit::AddButton(row, name, {.colour = colour, .icon = "Play"}, {.sizeDelta = {Side, Side}});
    button->rect->Edit()->preferred = {Side, Side};
    glyph = button->node->FindNode("Icon")->Find<Image>();
    glyph->Edit()->picture = UiIcons::Get(icon);
    return button;
}

SoundPreviewRow SoundPreviewRow::AddTo(Parent list, const Content& content) {
    SoundPreviewRow made{};
    auto* row = Add<Row>(list, "Sound", {.padding = {12, 18, 0, 0}, .spacing = 20, .align = Align::Left},
                         {.minimum = {.height = Height}});
    row->Also<Image>({.picture = Shapes::RoundedBox(20), .tint = P::Inset, .catchesPointer = false});
    made.rect = row->rect;
    made.thumbnail = AddRect(row, "Thumbnail", {.minimum = {Side, Side}, .preferred = {Side, Side}});
    Rect* window = AddRect(made.thumbnail, "Window", {.at = Fill(), .clips = true, .clipRadius = 18});
    window->Also<Image>({.tint = content.colour, .catchesPointer = false});
    Add<Image>(window, "Picture", {.picture = content.picture, .aspect = Aspect::Cover, .catchesPointer = false},
               {.at = Fill()});
    made.label = CreatorUi::NewName("Name", row, content.name, 30, P::Text, Height);
    made.label->Edit()->bold = true;
    made.label->rect->Edit()->flexible.width = 1;
    made.banButton = AddRound(row, "Ban", UiIcons::Kind::Ban, P::Neutral, made.banIcon);
    made.banButton->node->SetActive(bool(content.ban));
    made.banButton->SetClick(content.ban);
    made.playButton = AddRound(row, "Play", UiIcons::Kind::Play, Look::Grape, made.icon);
    made.playButton->SetClick(content.play);
    return made;
}

void SoundPreviewRow::SetPlaying(bool isPlaying) const {
    icon->Edit()->picture = UiIcons::Get(isPlaying ? UiIcons::Kind::Stop : UiIcons::Kind::Play);
    playButton->node->Find<Plate>()->Edit()->colour = isPlaying ? P::Accent : Look::Grape;
}

void SoundPreviewRow::SetBanned(bool isBanned) const {
    const float alpha = isBanned ? 0.38f : 1;
    thumbnail->SetAlpha(alpha);
    label->rect->SetAlpha(alpha);
    banButton->node->Find<Plate>()->Edit()->colour = isBanned ? P::Danger : P::Neutral;
}

}  // namespace tovrik
