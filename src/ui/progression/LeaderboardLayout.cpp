#include "ui/progression/LeaderboardLayout.h"

#include "engine/interface/Layout.h"
#include "engine/interface/Shapes.h"
#include "ui/toolkit/Kit.h"
#include "ui/toolkit/Press.h"

namespace tovrik {

namespace P = Look::Panel;

void LeaderboardLook::Tab::Show(bool isChosen) const {
    button->Find<Image>()->SetTint(isChosen ? P::Accent : P::Inset);
}

static LeaderboardLook::Tab AddTab(Parent row, const char* key) {
    auto* button =
        Add<Button>(row, key, {.pressed = Rgb(0xC8C8C8)}, {.minimum = {.height = 64}, .preferred = {.width = 0}});
    button->Also<Image>({.picture = Shapes::RoundedBox(14)});
    button->Also<Press>({.hoverScale = 1, .punch = 0.05f});
    auto* inside =
        Add<Row>(button, "Inside", {.padding = {16, 16, 0, 0}, .spacing = 12, .align = Align::Centre}, {.at = Fill()});
    auto* picture = Add<Image>(inside, "Icon", {.aspect = Aspect::Keep, .catchesPointer = false},
                               {.minimum = {42, 30}, .preferred = {42, 30}});
    Add<Label>(inside, "Label",
               {.text = key, .size = 26, .smallest = 16, .colour = P::Text, .bold = true, .wrap = false});
    Kit::Localise(button);
    return {button, picture};
}

LeaderboardLook AddLeaderboard(Parent canvas) {
    LeaderboardLook look{};
    Rect* window = Kit::AddPanel(canvas, "Window", {}, {.sizeDelta = LeaderboardLook::Window});
    auto* column = Add<Column>(window, "Column", {.padding = {32, 32, 24, 24}, .spacing = 14, .expand = Axes::Width},
                               {.at = Fill()});
    const Label* title = Kit::Localise(Kit::AddPanelTitle(column, "Trophy", Look::Sun, "leaderboard.title"));
    look.season = Add<Label>(
        title->rect->Parent(), "Season",
        {.size = 24, .smallest = 16, .colour = P::Muted, .align = Align::Right, .wrap = false, .markup = false});

    auto* tabs = Add<Row>(column, "Tabs", {.spacing = 12, .expand = Axes::Both},
                          {.minimum = {.height = 64}, .flexible = {.height = 0}});
    look.world = AddTab(tabs, "leaderboard.tabWorld");
    look.world.picture->Edit()->picture = Kit::Icon("Globe");
    look.country = AddTab(tabs, "leaderboard.tabCountry");
    look.own = LeaderboardRowUI::AddTo(column, "Me", {.minimum = {.height = LeaderboardRowUI::Height}});

    look.list =
        Add<ScrollView>(column, "Ranking", {.isElastic = true}, {.flexible = {.height = 1}, .clipFade = {0, 24}});
    look.list->content->Edit()->fit = Axes::None;
    look.status = Add<Label>(look.list->rect, "Status",
                             {.size = 28, .colour = P::Muted, .align = Align::Centre, .balanced = true},
                             {.at = Fill({60, 60, 0, 0}), .blocksPointers = false});

    auto* footer = Add<Row>(column, "Footer", {.align = Align::Right}, {.minimum = {.height = 64}});
    look.close = Kit::Localise(Kit::AddPanelButton(footer, {.text = "common.close", .back = P::Accent, .letters = 26},
                                                   {.minimum = {240, 64}}));
    return look;
}

}  // namespace tovrik
