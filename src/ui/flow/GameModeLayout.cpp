#include "ui/flow/GameModeLayout.h"

#include "engine/interface/Effects.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Shapes.h"
#include "ui/toolkit/Kit.h"
#include "ui/toolkit/Press.h"

namespace tovrik {

namespace P = Look::Panel;

// On each card a little stage with those who play.
static void AddCast(Rect* stage, bool isVersus) {
    const std::vector<const char*> cast = isVersus ? std::vector{"Volto", "Stella", "Fenna", "Merlo"}
                                                   : std::vector{"Rexi", "Tilda", "Bruno", "Ziggy", "Pingo"};
    if (isVersus) {
        Add<Image>(stage, "Red", {.tint = Look::RedTeam, .catchesPointer = false},
                   {.at = {.anchorMin = {0, 0}, .anchorMax = {0.5f, 1}, .sizeDelta = {}}});
        Add<Image>(stage, "Blue", {.tint = Look::BlueTeam, .catchesPointer = false},
                   {.at = {.anchorMin = {0.5f, 0}, .anchorMax = {1, 1}, .sizeDelta = {}}});
    } else {
        Add<Image>(stage, "Wall",
                   {.tint = Look::Sunset.near,
                    .shader = "Shaders/StageWall",
                    .values = {{"Middle", {0.5f, 0.2f, 0, 0}},
                               {"Far", {Look::Sunset.far.r, Look::Sunset.far.g, Look::Sunset.far.b, 1}},
                               {"Loud", {0.3f, 0, 0, 0}}},
                    .catchesPointer = false},
                   {.at = Fill()});
    }
    for (int i = 0; i < int(cast.size()); ++i) {
        const float side = float(i) - float(cast.size() - 1) / 2;
        const float x = isVersus ? side * 84 + (side < 0 ? -28.0f : 28.0f) : side * 80;
        Add<Image>(stage, cast[std::size_t(i)],
                   {.picture = Pictures::Load("Portraits/" + std::string(cast[std::size_t(i)])),
                    .aspect = Aspect::Keep,
                    .catchesPointer = false},
                   {.at = {.anchorMin = Align::Bottom,
                           .anchorMax = Align::Bottom,
                           .position = {x, 52},
                           .sizeDelta = {156, 156}}});
    }
    if (isVersus) Kit::AddTitle(stage, "VS", 44, {.sizeDelta = {80, 60}, .rotation = 6}, Look::Flash);
}

static GameModeLook::Mode AddMode(Parent row, bool isVersus) {
    GameModeLook::Mode mode{};
    mode.card = Add<Button>(row, isVersus ? "Versus" : "Classic", {.pressed = {}}, {.flexible = {.width = 1}});
    mode.card->Also<Plate>({.colour = P::Inset, .radius = 22, .lip = 8, .outline = 0, .shadow = 0, .shines = false});
    auto* press = mode.card->Also<Press>({.hoverScale = 1.02f, .punch = 0.04f});
    auto* column = Add<Column>(mode.card, "Face",
                               {.padding = {24, 24, 24, 16}, .spacing = 12, .align = Align::Top, .expand = Axes::Width},
                               {.at = Fill({0, 0, 0, 8})});
    press->content = column->rect;
    auto write = [&](const char* key, float size, Colour colour, float height) {
        return Add<Label>(column, "Text",
                          {.text = key,
                           .size = size,
                           .smallest = size * 0.7f,
                           .colour = colour,
                           .bold = true,
                           .align = Align::Centre,
                           .balanced = true},
                          {.minimum = {.height = height}, .preferred = {.height = height}});
    };
    mode.title =
        Kit::Localise(write(isVersus ? "mode.versus" : "mode.classic", 30, isVersus ? P::Amber : P::Accent, 44));
    mode.body = Kit::Localise(write(isVersus ? "mode.versusBody" : "mode.classicBody", 19, P::Text, 50));
    AddCast(AddRect(column, "Stage", {.flexible = {.height = 1}, .clips = true, .clipRadius = 18}), isVersus);
    mode.size = write("", 19, P::Muted, 34);
    return mode;
}

GameModeLook AddGameModePanel(Parent canvas) {
    GameModeLook panel{};
    panel.backdrop = Add<Image>(canvas, "Backdrop", {.tint = P::Shade}, {.at = Fill()})->Also<Button>({.pressed = {}});
    panel.window = Kit::AddPanel(canvas, "Window", {}, {.sizeDelta = {980, 620}, .scale = {1.3f, 1.3f}});
    auto* column = Add<Column>(panel.window, "Column",
                               {.padding = {28, 28, 24, 24}, .spacing = 16, .expand = Axes::Width}, {.at = Fill()});
    panel.title = Kit::Localise(Kit::AddPanelTitle(column, "Star", Look::Candy, "mode.title"));
    panel.intro = Kit::Localise(Add<Label>(column, "Intro", {.text = "mode.intro", .size = 20, .colour = P::Muted},
                                           {.minimum = {.height = 32}}));
    auto* modes = Add<Row>(column, "Modes", {.spacing = 20, .expand = Axes::Both},
                           {.minimum = {.height = 360}, .flexible = {.height = 1}});
    panel.classic = AddMode(modes, false);
    panel.versus = AddMode(modes, true);

    auto* foot = Add<Row>(column, "Footer", {.spacing = 12, .align = Align::Left}, {.minimum = {.height = 64}});
    auto* prize = Add<Row>(foot, "Prize", {.spacing = 14, .align = Align::Left}, {.flexible = {.width = 1}});
    panel.prize = prize->rect;
    panel.amount = Kit::AddField(prize, "Amount", "0", {.minimum = {150, 56}, .preferred = {150, 56}});
    panel.amount->Edit()->limit = 6;
    panel.amount->Edit()->filter = OnlyDigits;
    panel.amount->Edit()->margins = {56, 12, 8, 8};
    Add<Image>(panel.amount, "Coin", {.picture = Pictures::Load("UI/Coin"), .catchesPointer = false},
               {.at = At(Align::Left, {36, 36}, {12, 0})});
    auto* texts = Add<Column>(prize, "Texts", {.expand = Axes::Width}, {.flexible = {.width = 1}});
    Kit::Localise(Add<Label>(texts, "Title",
                             {.text = "prize.title", .size = 22, .colour = P::Text, .bold = true, .wrap = false}));
    panel.balance = Add<Label>(texts, "Balance", {.size = 19, .colour = P::Muted, .wrap = false});
    panel.explainPrize =
        Kit::AddPanelButton(prize, {.text = "?", .back = P::Amber, .fore = P::Background, .letters = 26},
                            {.minimum = {48, 48}, .preferred = {48, 48}});
    panel.close = Kit::Localise(Kit::AddPanelButton(foot, {.text = "common.close", .letters = 24},
                                                    {.minimum = {180, 60}, .preferred = {180, 60}}));
    return panel;
}

}  // namespace tovrik
