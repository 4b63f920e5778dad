#include "ui/progression/LeaderboardRowUI.h"

#include "backend/CountryFlags.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Shapes.h"
#include "localization/Localized.h"
#include "ui/game/PlayerIntroBanner.h"
#include "ui/toolkit/Kit.h"
#include "ui/toolkit/Press.h"

namespace tovrik {

namespace P = Look::Panel;

namespace {

constexpr Colour Podium[] = {Rgb(0xFFC23D), Rgb(0xC9D3E0), Rgb(0xE08A4C)};  // gold, silver, bronze
constexpr Colour Own = Rgb(0x2C1E4A);

constexpr Place Span(float left, float right, float height) {  // in a row's middle
    return {.anchorMin = {0, 0.5f},
            .anchorMax = {1, 0.5f},
            .position = {(left - right) / 2, 0},
            .sizeDelta = {-left - right, height}};
}

}  // namespace

LeaderboardRowUI* LeaderboardRowUI::AddTo(Parent parent, const std::string& name, const RectSettings& where) {
    return AddRect(parent, name, where)->node->Add<LeaderboardRowUI>();
}

void LeaderboardRowUI::Created() {
    background = node->rect->Also<Image>({.picture = Shapes::RoundedBox(12)});
    button = node->rect->Also<Button>({.pressed = Rgb(0xC8C8C8), .disabled = {}});
    node->rect->Also<Press>({.hoverScale = 1, .punch = 0.02f});
    const auto text = [](Parent parent, const char* title, float size, Colour colour, Vec2 align, const Place& at) {
        return Add<Label>(parent, title,
                          {.size = size,
                           .smallest = size * 0.6f,
                           .colour = colour,
                           .bold = true,
                           .align = align,
                           .wrap = false,
                           .ellipsis = true,
                           .markup = false},
                          {.at = at});
    };
    rank = text(node, "Rank", 28, P::Text, Align::Left, At(Align::Left, {100, 44}, {20, 0}));
    auto* who = Add<Row>(node, "Who", {.spacing = 18, .align = Align::Left}, {.at = Span(126, 290, 44)});
    flag = Add<Image>(who, "Flag", {.aspect = Aspect::Keep, .catchesPointer = false},
                      {.minimum = {48, 34}, .preferred = {48, 34}});
    name = text(who, "Name", 26, P::Text, Align::Left, {});  // Arabic ones begin beside the flag, too
    wins = text(node, "Wins", 24, P::Brand, Align::Right, At(Align::Right, {214, 44}, {-66, 0}));
    arrow = Add<Image>(
        node, "Open", {.picture = Kit::Icon("Play"), .tint = P::Muted, .aspect = Aspect::Keep, .catchesPointer = false},
        {.at = At(Align::Right, {28, 28}, {-22, 0})});
}

std::string LeaderboardRowUI::RankText(int rank) {
    if (rank <= 0) return "—";
    return "#" + std::to_string(std::min(rank, LastRank)) + (rank > LastRank ? "+" : "");
}

void LeaderboardRowUI::Bind(const Leaderboard::Entry& entry, bool isMe, std::function<void()> open) {
    const bool isPodium = entry.rank >= 1 && entry.rank <= static_cast<int>(std::size(Podium));
    rank->SetText(RankText(entry.rank));
    rank->SetColour(isPodium ? Podium[entry.rank - 1] : P::Text);
    name->SetText(entry.name.empty() ? "—" : entry.name);
    wins->SetText(entry.wins > 0 || entry.rank > 0
                      ? PlayerIntroBanner::Compact(entry.wins) + " " + PlayerIntroBanner::WinsWord(entry.wins)
                      : Localized::Get("leaderboard.unranked"));
    wins->SetColour(isMe ? Look::Paper : P::Brand);

    const std::string own = CountryFlags::For(entry.country), shown = own.empty() ? CountryFlags::Fallback() : own;
    flag->node->SetActive(!entry.country.empty() && !shown.empty());
    if (flag->node->IsActiveSelf()) flag->Edit()->picture = Pictures::Load(shown);
    flag->SetTint(Rgb(0xFFFFFF, own.empty() ? 0.45f : 1));

    background->SetTint(isMe ? Own : P::Row);
    arrow->node->SetActive(open != nullptr);
    button->rect->Edit()->interactable = open != nullptr;
    button->SetClick(std::move(open));
}

}  // namespace tovrik
