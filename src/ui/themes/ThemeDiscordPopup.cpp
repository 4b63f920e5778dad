/*
 * Shows an invitation to Discord, with artwork, a title, a message and two buttons. The
 * constructor gives OverlayPanel the window's settings, and Build fills the canvas from top to
 * bottom in one column. Both buttons close the popup, and the second then opens DiscordPanel.
 */
#include "ui/themes/ThemeDiscordPopup.h"

#include "engine/interface/Layout.h"
#include "engine/interface/Shapes.h"
#include "engine/interface/Widgets.h"
#include "ui/social/DiscordPanel.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

namespace P = Look::Panel;

static constexpr float Width = 900, ArtHeight = 280, ButtonHeight = 84;

ThemeDiscordPopup::ThemeDiscordPopup()
    : OverlayPanel({.order = SortingOrder,
                    .matchHeight = 0.5f,
                    .window = {Width, 740},
                    .closesOnSceneChange = true,
                    .closesForBan = true}) {}

void ThemeDiscordPopup::Build() {
    AddBackdrop(true);
    Rect* panel = Kit::AddPanel(canvas, "Panel", {}, {.sizeDelta = {Width, 700}});
    // The height follows the contents, so a longer translation makes the panel taller and the 700
    // above is only a start.
    panel->Edit()->fit = Axes::Height;
    panel->Also<Column>({.padding = {40, 40, 36, 36}, .spacing = 18, .align = Align::Top, .expand = Axes::Width});
    Rect* art = AddRect(panel, "Art", {.minimum = {.height = ArtHeight}, .clips = true, .clipRadius = 26});
    art->Also<Image>({.tint = P::Inset});
    Add<Image>(art, "Image",
               {.picture = Pictures::Load("UI/ThemeDiscordArt"), .aspect = Aspect::Cover, .catchesPointer = false},
               {.at = Fill()});
    const auto write = [&](const char* name, const char* key, float size, Colour colour, float height) {
        // Size also decides the weight: the title at 38 is above 30 and bold, the message at 27
        // isn't.
        Kit::Localise(Add<Label>(
            panel, name,
            {.text = key, .size = size, .colour = colour, .bold = size > 30, .align = Align::Centre, .balanced = true},
            {.minimum = {.height = height}}));
    };
    write("Title", "themeDiscord.title", 38, P::Text, 50);
    write("Message", "themeDiscord.body", 27, Rgb(0xB8B8C7), 80);

    auto* buttons =
        Add<Row>(panel, "Buttons", {.spacing = 16, .expand = Axes::Width}, {.minimum = {.height = ButtonHeight}});
    const auto add = [&](const char* name, const char* caption, Colour colour) {
        // With a preferred width of 0 the captions have no say in the widths, and the row shares
        // its space evenly between the buttons.
        return Kit::Localise(Kit::AddPanelButton(buttons,
                                                 {.text = caption, .name = name, .back = colour, .letters = 30},
                                                 {.minimum = {.height = ButtonHeight}, .preferred = {.width = 0}}));
    };
    add("Later", "themeDiscord.later", P::Neutral)->SetClick([this] { Close(); });
    add("Go", "themeDiscord.go", Rgb(0x5966F2))->SetClick([this] {
        // Closing comes first, so the two panels aren't asked to be open together.
        Close();
        DiscordPanel::Open();
    });
}

}  // namespace tovrik
