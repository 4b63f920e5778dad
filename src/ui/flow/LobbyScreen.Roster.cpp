// Who sits at the table: a card for each player, the seats that are still free, and what the host can do with guests.
#include "ui/flow/LobbyScreen.h"

#include <algorithm>

#include "backend/PlayerProgress.h"
#include "engine/base/Text.h"
#include "gameplay/TeamTable.h"
#include "themes/PackName.h"

namespace tovrik {

static constexpr double EntryStagger = 0.06;  // seconds between two who pop in together

void LobbyScreen::SyncRoster() {
    if (!network || navigating || network->IsMigrating()) return;
    GameState& state = Session()->State();
    const std::vector<TovrikPlayerRef>& present = network->Players();
    // Whoever came back meanwhile has the same id, and yet is somebody new.
    const std::vector<TovrikPlayerRef> known = state.Players();
    for (const TovrikPlayerRef& player : known)
        if (std::ranges::find(present, player) == present.end()) state.RemovePlayer(player->id);
    for (const TovrikPlayerRef& player : present) state.AddPlayer(player);
    state.ReorderLike(present);
}

// Also raised whenever something about a player has changed.
void LobbyScreen::OnPlayerJoined(const TovrikPlayerRef& player) {
    if (navigating) return;
    const std::vector<TovrikPlayerRef>& known = Session()->State().Players();
    const bool isNew = player && !player->isLocal && std::ranges::find(known, player) == known.end();
    if (isNew && joinSound && !network->IdentitiesPending())
        if (const Ref<AudioManager> audio = Audio()) audio->PlaySfx(joinSound);
    OnRosterChanged();
}

void LobbyScreen::OnRosterChanged() {
    if (navigating) return;
    armedKick = nullptr;
    SyncRoster();
    RefreshRoomCode();
    RefreshRoster();
}

// ---- The rows ----

void LobbyScreen::Put(Node* item) { item->SetIndex(placed++); }

void LobbyScreen::DrawRosterRows() {
    const std::vector<TovrikPlayerRef> players = Session()->State().Players();
    const int count = static_cast<int>(players.size());
    rosterFirstDraw = rosterShownCount < 0;
    rosterGrew = rosterShownCount < count;
    rosterEntryOrder = placed = freeShown = 0;
    std::erase_if(rows, [&](const RosterRow& row) {
        const bool stays = row.player ? std::ranges::find(players, row.player) != players.end() : players.empty();
        if (!stays) row.row->node->Destroy();
        return !stays;
    });

    if (players.empty()) {
        PlayerLobbyRowUI* row = RowOf(nullptr);
        row->node->name = "Row_Empty";
        row->SetLabel("Waiting for players...");
        row->Show();
        Put(row->node);
        return EndDraw();
    }

    const auto drawTeam = [&](TeamSide side) {
        int drawn = 0;
        for (int index = 0; index < count; ++index)
            if (TeamOf(index) == side) {
                DrawRosterRow(index, players[static_cast<std::size_t>(index)]);
                ++drawn;
            }
        return drawn;
    };
    const int room = network && !network->RoomCode().empty() ? std::max(network->MaxPlayers() - count, 0) : 0;
    if (IsVersus()) {
        const int red = drawTeam(TeamSide::Red);
        DrawFreeSeats(std::clamp(network->MaxPlayers() / 2 - red, 0, room));
        if (!versusSign) {
            AddVersusSign(look.roster);
            versusSign = look.roster->node->Children().back();
            versusSign->name = "Row_Versus";
        }
        Put(versusSign);
        drawTeam(TeamSide::Blue);
    }
    drawTeam(TeamSide::None);
    DrawFreeSeats(room);
    rosterShownIds.clear();
    for (const TovrikPlayerRef& player : players)
        if (!player->id.empty()) rosterShownIds.insert(player->id);
    rosterShownCount = count;
    EndDraw();
}

void LobbyScreen::EndDraw() {
    for (std::size_t i = static_cast<std::size_t>(freeShown); i < freeSeats.size(); ++i) freeSeats[i]->SetActive(false);
    look.roster->rect->Rebuild();
    if (versusSign) teamNames.Centre(look.roster, versusSign->rect);
    if (!cast) return;
    std::vector<LobbyCast::Member> members;
    for (const RosterRow& row : rows)
        if (row.player)
            members.push_back({row.player, row.player->avatarIndex, row.row->seat.card->OnParent().origin.x});
    cast->Show(members);
}

PlayerLobbyRowUI* LobbyScreen::RowOf(const TovrikPlayerRef& player) {
    const auto known = std::ranges::find(rows, player, &RosterRow::player);
    if (known != rows.end()) return known->row;
    PlayerLobbyRowUI* row = PlayerLobbyRowUI::Create(look.roster);
    rows.push_back({player, row});
    if (!player) return row;
    if (rosterFirstDraw)
        row->PlayEntry(rosterEntryOrder++ * EntryStagger);
    else if (rosterGrew && !rosterShownIds.contains(player->id))
        row->PlayEntry();
    return row;
}

void LobbyScreen::DrawRosterRow(int index, const TovrikPlayerRef& player) {
    PlayerLobbyRowUI& row = *RowOf(player);
    row.node->name = "Row_" + ToText(index);
    const bool isHost = network && network->IsHost(), isKickable = isHost && !player->isLocal;
    const bool isArmed = isKickable && armedKick == player;
    const std::string name = IsBlank(player->displayName) ? Format("Player {0}", index + 1) : player->displayName;
    row.SetLabel(isArmed ? Localized::Format("lobby.confirmKick", name) : name);
    row.SetLevel(LobbyMessages::RosterLevel(player->isLocal ? PlayerProgress::Level() : player->level));
    row.SetLocal(player->isLocal);
    row.SetHost(player->isHost);
    row.SetOnPhone(player->isMobile);
    row.SetArmed(isArmed);
    row.SetRemoveAction(isKickable ? [this, player] { OnRosterRowClicked(player); } : std::function<void()>());
    row.SetTeam(TeamOf(index), isHost ? [this, player] { OnSwapTeam(player); } : std::function<void()>());
    row.SetVoiceRank(index);
    ApplyReadiness(row, index, *player);
    row.Show();
    Put(row.node);
}

std::string LobbyScreen::NamesOf(std::vector<std::string> themeIds) {
    std::ranges::transform(themeIds, themeIds.begin(), &PackName::Of);
    return PackName::OneLine(Localized::List(themeIds));
}

void LobbyScreen::ApplyReadiness(PlayerLobbyRowUI& row, int index, const TovrikPlayer& player) const {
    std::vector<std::string> missing;
    if (player.isLocal)
        missing = Session()->MissingThemes();
    else if (network)
        missing = network->MissingContentFor(index);
    if (!missing.empty())
        return row.SetStatus(Localized::Format("lobby.downloadingPacks", NamesOf(std::move(missing))), false);
    const std::vector<int> lacking = network ? network->PlayersMissingContent() : std::vector<int>();
    const bool isReady = player.isLocal || std::ranges::find(lacking, index) == lacking.end();
    row.SetStatus(Localized::Get(isReady ? "lobby.ready" : "lobby.needToDownload"), isReady);
}

// Until so many lie in the row.
void LobbyScreen::DrawFreeSeats(int count) {
    for (; freeShown < count; ++freeShown) {
        const auto next = static_cast<std::size_t>(freeShown);
        if (next == freeSeats.size())
            freeSeats.push_back(AddFreeSeat(look.roster, next == 0, [this] { OnCopyCode(); })->node->Parent());
        freeSeats[next]->SetActive(true);
        Put(freeSeats[next]);
    }
}

// ---- What the host can do ----

int LobbyScreen::RankOf(const TovrikPlayerRef& player) const {
    const std::vector<TovrikPlayerRef>& present = network->Players();
    const auto found = std::ranges::find(present, player);
    return found == present.end() ? -1 : static_cast<int>(found - present.begin());
}

void LobbyScreen::OnRosterRowClicked(const TovrikPlayerRef& player) {
    if (navigating || !network || !network->IsHost()) return;
    constexpr double secondTap = 0.35;  // seconds; of two taps that are meant as one
    if (armedKick == player) {
        if (world->realTime < armedAt + secondTap) return;
        armedKick = nullptr;
        if (const int rank = RankOf(player); rank >= 0) network->KickPlayer(rank, true);
        SyncRoster();
    } else {
        armedKick = player;
        armedAt = world->realTime;
    }
    RefreshRoster();
}

TeamSide LobbyScreen::TeamOf(int index) const {
    if (!IsVersus()) return TeamSide::None;
    const std::vector<TeamSide>& teams = network->Teams();
    return index < static_cast<int>(teams.size()) ? teams[static_cast<std::size_t>(index)] : TeamSide::None;
}

void LobbyScreen::OnSwapTeam(const TovrikPlayerRef& player) {
    if (const int rank = RankOf(player); !navigating && rank >= 0)
        network->SetTeam(rank, TeamTable::Other(TeamOf(rank)));
}

}  // namespace tovrik
