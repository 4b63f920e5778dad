// What a room shares around its games: themes, rules, teams, missing content, wheel choices and replay wishes. The host
// alone publishes whole tables; guests report about themselves.
#include "networking/online/OnlineNetworkService.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "gameplay/TeamTable.h"
#include "networking/online/LobbyMessages.h"

namespace tovrik {

namespace {
bool Has(const auto& list, const auto& value) { return std::ranges::find(list, value) != std::end(list); }
}  // namespace

// ---- Themes ----

void OnlineNetworkService::PublishThemeSelection(const std::vector<std::string>& entries) {
    if (!IsActingHost()) return;
    selectedThemes = entries;
    SelectedThemesChanged.Raise();
    Broadcast(LobbyMessages::WriteThemes(selectedThemes), Nobody, ThemeChannel);
}

void OnlineNetworkService::SendThemeSelectionTo(int player) {
    if (IsActingHost() && !selectedThemes.empty())
        SendTo(player, ThemeChannel, LobbyMessages::WriteThemes(selectedThemes));
}

void OnlineNetworkService::ReceiveThemeSelection(Body body) {
    auto themes = LobbyMessages::TryReadThemes(body);
    if (!themes) {
        Log::Warning(Format("[Reseau] Selection de contenu illisible ({0} octets), ignoree.", body.size()));
        return;
    }
    selectedThemes = std::move(*themes);
    SelectedThemesChanged.Raise();
}

// ---- Table rules ----

void OnlineNetworkService::PublishTableRules(const TableRules& wanted) {
    if (!IsActingHost() || rules == wanted) return;
    rules = wanted;
    RulesChanged.Raise();
    Broadcast(LobbyMessages::WriteRules(wanted), Nobody, RulesChannel);
}

void OnlineNetworkService::SendTableRulesTo(int player) {
    if (IsActingHost() && rules) SendTo(player, RulesChannel, LobbyMessages::WriteRules(*rules));
}

void OnlineNetworkService::ReceiveTableRules(Body body) {
    const auto read = LobbyMessages::TryReadRules(body);
    if (!read) {
        Log::Warning(Format("[Reseau] Regles de table illisibles ({0} octets), ignorees.", body.size()));
        return;
    }
    rules = read;
    RulesChanged.Raise();
}

// ---- Teams ----

const std::vector<TeamSide>& OnlineNetworkService::Teams() const {
    static const std::vector<TeamSide> NoTeams;
    return RoomMode() == RoomMode::Versus ? teams : NoTeams;
}

void OnlineNetworkService::SetTeam(int rank, TeamSide side) {
    if (!IsActingHost() || RoomMode() != RoomMode::Versus || side == TeamSide::None) return;
    if (rank < 0 || rank >= seats.Count()) return;
    if (rank < int(teams.size()) && teams[std::size_t(rank)] == side) return;
    teamOf[TokenOf(rank)] = side;
    RefreshTeams();
}

void OnlineNetworkService::RefreshTeams() {
    if (!IsActingHost()) return;
    std::vector<TeamSide> next;
    if (RoomMode() == RoomMode::Versus) {
        for (const int token : seats.Tokens()) {
            const auto side = teamOf.find(token);
            next.push_back(side == teamOf.end() ? TeamSide::None : side->second);
        }
        TeamTable::Fill(next);
    }
    // After a change of host players come back one by one: their sides wait for them.
    if (!IdentitiesPending()) teamOf.clear();
    for (std::size_t rank = 0; rank < next.size(); ++rank) teamOf[TokenOf(int(rank))] = next[rank];
    if (next == teams) return;
    teams = std::move(next);
    TeamsChanged.Raise();
    Broadcast(LobbyMessages::WriteTeams(teams), Nobody, TeamChannel);
}

void OnlineNetworkService::SendTeamsTo(int player) {
    if (IsActingHost() && !teams.empty()) SendTo(player, TeamChannel, LobbyMessages::WriteTeams(teams));
}

void OnlineNetworkService::ReceiveTeams(Body body) {
    auto sides = LobbyMessages::TryReadTeams(body);
    if (!sides) {
        Log::Warning(Format("[Reseau] Equipes illisibles ({0} octets), ignorees.", body.size()));
        return;
    }
    if (*sides == teams) return;
    teams = std::move(*sides);
    TeamsChanged.Raise();
}

// ---- Who lacks content ----

void OnlineNetworkService::PublishContentReady(const std::vector<std::string>& missingThemeIds) {
    const int rank = seats.LocalRank();
    if (!IsInSession() || rank < 0) return;
    if (!IsHost())
        SendToHost(ReadyChannel, LobbyMessages::WriteReadiness(LobbyMessages::ReadinessReport{rank, missingThemeIds}));
    else if (SetMissing(rank, missingThemeIds))
        BroadcastReadiness();
}

bool OnlineNetworkService::SetMissing(int rank, const std::vector<std::string>& missing) {
    const bool lacks = !missing.empty(), didLack = Has(missingContent, rank);
    const bool isFirst = announcedContent.insert(rank).second;
    if (lacks == didLack && !isFirst && (!lacks || missingNames[rank] == missing)) return false;
    if (lacks && !didLack) missingContent.push_back(rank);
    if (!lacks) std::erase(missingContent, rank);
    if (lacks)
        missingNames[rank] = missing;
    else
        missingNames.erase(rank);
    ContentReadinessChanged.Raise();
    return true;
}

void OnlineNetworkService::BroadcastReadiness() {
    Broadcast(LobbyMessages::WriteReadiness(LobbyMessages::ReadinessTable{missingContent, missingNames}), Nobody,
              ReadyChannel);
}

void OnlineNetworkService::ReceiveReadiness(int sender, Body body) {
    const auto message = LobbyMessages::TryReadReadiness(body);
    if (!message) {
        Log::Warning("[Reseau] Etat de disponibilite illisible, ignore.");
    } else if (const auto* report = std::get_if<LobbyMessages::ReadinessReport>(&*message)) {
        if (IsHost() && report->rank == RankOf(sender) && SetMissing(report->rank, report->missing))
            BroadcastReadiness();
    } else if (const auto* table = std::get_if<LobbyMessages::ReadinessTable>(&*message); table && !IsHost()) {
        if (table->ranks == missingContent && table->names == missingNames) return;
        missingContent = table->ranks;
        missingNames = table->names;
        ContentReadinessChanged.Raise();
    }
}

std::vector<std::string> OnlineNetworkService::MissingContentFor(int rank) const {
    const auto names = missingNames.find(rank);
    return names == missingNames.end() ? std::vector<std::string>() : names->second;
}

bool OnlineNetworkService::HasAnnouncedContent(int rank) const {
    return !IsActingHost() || announcedContent.contains(rank);
}

// ---- Wheel choices ----

void OnlineNetworkService::PublishWheelChoice(int victimRank) {
    const int chooser = seats.LocalRank();
    if (!IsInSession() || chooser < 0) return;
    if (!IsHost()) {
        SendToHost(WheelChannel, LobbyMessages::WriteWheel(LobbyMessages::WheelChoice{chooser, victimRank}));
        return;
    }
    SetWheelChoice(chooser, victimRank);
    BroadcastWheelChoices();
}

void OnlineNetworkService::SetWheelChoice(int chooser, int target) {
    if (chooser < 0) return;
    const auto place = std::size_t(chooser);
    if (place >= wheelChoices.size()) wheelChoices.resize(place + 1, WheelNotChosen);
    wheelChoices[place] = target;
}

void OnlineNetworkService::BroadcastWheelChoices() {
    Broadcast(LobbyMessages::WriteWheel(wheelChoices), Nobody, WheelChannel);
    WheelChoicesChanged.Raise();
}

void OnlineNetworkService::PublishWheelChoices(const std::vector<int>& table) {
    if (!IsActingHost()) return;
    wheelChoices = table;
    BroadcastWheelChoices();
}

void OnlineNetworkService::ResetWheelChoices() {
    wheelChoices.clear();
    if (IsActingHost())
        BroadcastWheelChoices();
    else
        WheelChoicesChanged.Raise();
}

void OnlineNetworkService::ReceiveWheelChoice(int sender, Body body) {
    const auto message = LobbyMessages::TryReadWheel(body);
    if (!message) {
        Log::Warning("[Reseau] Choix de roue illisible, ignore.");
    } else if (const auto* choice = std::get_if<LobbyMessages::WheelChoice>(&*message)) {
        if (!IsHost() || choice->chooser != RankOf(sender)) return;
        SetWheelChoice(choice->chooser, choice->target);
        BroadcastWheelChoices();
    } else if (const auto* table = std::get_if<LobbyMessages::WheelTable>(&*message); table && !IsHost()) {
        wheelChoices = *table;
        WheelChoicesChanged.Raise();
    }
}

// ---- Replay wishes ----

void OnlineNetworkService::PublishReplayWish() {
    if (!IsInSession()) return;
    if (!IsHost())
        SendToHost(ReplayChannel, LobbyMessages::WriteReplay(LobbyMessages::ReplayWish()));
    else if (replayWishIds.insert(runner->LocalPlayer()).second)
        RefreshReplayWishes();
}

void OnlineNetworkService::RefreshReplayWishes() {
    if (!IsActingHost()) return;
    replayRanks.clear();
    for (const int token : seats.Tokens())
        if (RoomSeats::IsSimulated(token) || replayWishIds.contains(token)) replayRanks.push_back(RankOf(token));
    ReplayWishesChanged.Raise();
    BroadcastReplayWishes();
}

void OnlineNetworkService::BroadcastReplayWishes() {
    Broadcast(LobbyMessages::WriteReplay(replayRanks), Nobody, ReplayChannel);
}

void OnlineNetworkService::ReceiveReplayWish(int sender, Body body) {
    const auto message = LobbyMessages::TryReadReplay(body);
    if (!message) {
        Log::Warning("[Reseau] Intention de rejouer illisible, ignoree.");
    } else if (std::holds_alternative<LobbyMessages::ReplayWish>(*message)) {
        if (IsHost() && replayWishIds.insert(sender).second) RefreshReplayWishes();
    } else if (!IsHost()) {
        replayRanks = std::get<LobbyMessages::ReplayTable>(*message);
        ReplayWishesChanged.Raise();
    }
}

void OnlineNetworkService::ClearReplayWishes() {
    if (replayWishIds.empty() && replayRanks.empty()) return;
    replayWishIds.clear();
    replayRanks.clear();
    ReplayWishesChanged.Raise();
    if (IsActingHost()) BroadcastReplayWishes();
}

}  // namespace tovrik
