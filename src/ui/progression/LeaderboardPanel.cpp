#include "ui/progression/LeaderboardPanel.h"

#include <algorithm>

#include "backend/CountryFlags.h"
#include "core/session/GameSession.h"
#include "localization/Localized.h"
#include "ui/progression/PlayerCardPanel.h"

namespace tovrik {

static constexpr float Step = LeaderboardRowUI::Height + 8;  // from one row to the next

static void OpenCard(const Leaderboard::Entry& entry, bool isMe) {
    PlayerCardPanel::Show({.id = entry.id, .name = entry.name, .country = entry.country, .wins = entry.wins}, isMe);
}

void LeaderboardPanel::Build() {
    AddBackdrop(true);
    look = AddLeaderboard(canvas);
    look.world.button->SetClick([this] { Select(Leaderboard::Scope::World); });
    look.country.button->SetClick([this] { Select(Leaderboard::Scope::Country); });
    look.close->SetClick([this] { Close(); });
    OnUntilDestroyed(look.list->Moved, [this] { FillRows(); });
    OnUntilDestroyed(look.list->rect->Resized, [this] { FillRows(); });
}

void LeaderboardPanel::ShowTexts() { Fill(Leaderboard::Cached(scope)); }

void LeaderboardPanel::Select(Leaderboard::Scope chosen) {
    scope = chosen;
    look.world.Show(scope == Leaderboard::Scope::World);
    look.country.Show(scope == Leaderboard::Scope::Country);
    isAsking = true;
    look.list->SetPosition({});
    Fill(Leaderboard::Cached(scope));
    Leaderboard::Fetch(scope, answers.Only(WhileOpen([this](const Leaderboard::Page* page) {
        isAsking = false;
        Fill(page);
    })));
}

void LeaderboardPanel::Fill(const Leaderboard::Page* page) {
    const Leaderboard::Page* national = Leaderboard::Cached(Leaderboard::Scope::Country);
    const std::string home =
        national && !national->country.empty() ? national->country : GameSession::PlatformCountryCode();
    const std::string flag = CountryFlags::For(home);
    look.country.picture->node->SetActive(!flag.empty());
    if (!flag.empty()) look.country.picture->Edit()->picture = Pictures::Load(flag);

    look.season->SetText(page && !page->season.empty() ? Localized::Format("leaderboard.season", page->season) : "");
    ownId = page && !page->me.id.empty() ? page->me.id : GameSession::LocalPlayerId();
    look.own->node->SetActive(GameSession::HasPlatformIdentity());
    const Leaderboard::Entry me{
        .rank = page ? page->me.rank : 0,
        .id = ownId,
        .name = GameSession::LocalPlayerName(),
        .country = page && !page->country.empty() ? page->country : GameSession::PlatformCountryCode(),
        .wins = page ? page->me.wins : 0};
    look.own->Bind(me, true, ownId.empty() ? std::function<void()>() : [me] { OpenCard(me, true); });

    entries = page ? page->entries : std::vector<Leaderboard::Entry>();
    for (Line& line : lines) {
        line.shown = -1;
        line.row->node->SetActive(false);
    }
    look.list->content->SetSize({look.list->content->Size().x, static_cast<float>(entries.size()) * Step});
    FillRows();
    if (!page)
        SetStatus(isAsking ? "leaderboard.loading" : "leaderboard.unavailable");
    else if (!entries.empty())
        SetStatus(nullptr);
    else
        SetStatus(scope == Leaderboard::Scope::Country && page->country.empty() ? "leaderboard.noCountry"
                                                                                : "leaderboard.empty");
}

void LeaderboardPanel::SetStatus(const char* key) {
    look.status->node->SetActive(key != nullptr);
    if (key) look.status->SetText(Localized::Get(key));
}

void LeaderboardPanel::FillRows() {
    const auto all = static_cast<int>(entries.size());
    const int room = std::min(static_cast<int>(look.list->rect->Size().y / Step) + 2, all);
    while (static_cast<int>(lines.size()) < room) lines.push_back({LeaderboardRowUI::AddTo(look.list->content, "Row")});
    const auto count = static_cast<int>(lines.size());
    const int first = std::clamp(static_cast<int>(look.list->Position().y / Step), 0, std::max(all - count, 0));
    for (int i = first; i < std::min(first + count, all); ++i) {
        Line& line = lines[static_cast<std::size_t>(i % count)];
        if (line.shown == i) continue;
        line.shown = i;
        Place at = Strip(Align::Top, LeaderboardRowUI::Height);
        at.position.y = static_cast<float>(-i) * Step;
        line.row->node->rect->Edit()->at = at;
        line.row->node->SetActive(true);
        const Leaderboard::Entry& entry = entries[static_cast<std::size_t>(i)];
        const bool isMe = !ownId.empty() && entry.id == ownId;
        line.row->Bind(entry, isMe, [entry, isMe] { OpenCard(entry, isMe); });
    }
}

}  // namespace tovrik
