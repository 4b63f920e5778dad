#include "ui/flow/SoloLayout.h"

#include "ui/toolkit/Kit.h"
#include "ui/toolkit/SideMargin.h"

namespace tovrik {

Solo AddSolo(Parent canvas, const std::string& status) {
    Solo solo{};
    solo.status = Kit::AddBubble(canvas, status, 56, At(Align::Bottom, {620, 140}, {-270, 820}), 0.5f);
    solo.status->rect->Parent()->Edit()->at.rotation = -2;
    solo.back = Kit::AddButton(canvas, "Back", {.colour = Look::Cherry, .icon = "Cross"},
                               At(Align::TopRight, {96, 96}, {-SideMargin(), -Look::ScreenMargin}));

    Rect* right = AddRect(canvas, "Right", {.at = At(Align::BottomRight, {Look::MainWidth, 560}, {-SideMargin(), 44})});
    solo.daily = Kit::Localise(
        Kit::AddButton(right, "Daily", {.text = "solo.daily", .colour = Look::Lime, .icon = "Calendar", .letters = 56},
                       At(Align::Bottom, {Look::MainWidth, 176})));
    auto addLater = [&](const char* key, float above) {
        return Kit::Localise(Kit::AddButton(right, key, {.text = key, .icon = "Lock", .letters = 42, .isUsable = false},
                                            At(Align::Bottom, {Look::MainWidth, 112}, {0, above})));
    };
    solo.duel = addLater("solo.duel", 204);
    solo.streak = addLater("solo.streak", 344);
    Rect* over = AddRect(right, "Later", {.at = At(Align::Bottom, {0, 0}, {110, 462}), .blocksPointers = false});
    over->Edit()->at.rotation = 3;
    Kit::Localise(Kit::AddChip(over, "Chip", {.text = "solo.later", .colour = Look::Grape, .size = 32},
                               {.at = {.pivot = Align::Centre}}));
    return solo;
}

}  // namespace tovrik
