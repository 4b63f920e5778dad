/*
 * Plays out the life of a room without a transport: creating, joining and searching fill one
 * roster, either at once or through a routine that waits in real time. Each of the three calls
 * Vacate before it adds anybody, which stops a routine still running, and a success ends in
 * Settle, which moves to InLobby and then raises MatchFound. Published state that is kept goes
 * straight into the fields, and its event follows the write. Ranks are positions in the roster, so
 * AddPlayer and KickPlayer also bring the teams in line.
 */
#include "networking/OfflineNetworkService.h"

#include <algorithm>
#include <numeric>
#include <string_view>
#include <utility>

#include "core/choices/CharacterPreference.h"
#include "core/session/GameSession.h"
#include "core/switches/DevAccess.h"
#include "engine/base/Format.h"
#include "engine/base/SeededRandom.h"
#include "engine/base/Text.h"
#include "gameplay/DevPlayerNames.h"
#include "gameplay/TeamTable.h"

namespace tovrik {

namespace {
constexpr std::string_view CodeAlphabet = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";  // nothing that looks like another
constexpr int CodeLength = 5, CodeWithRegion = CodeLength + 1;
// Caps the wait of a search that finds nobody: a timeout of 30 gives 5 seconds, one of 3 gives 3.
constexpr double LongestVainSearch = 5;

std::string IdOf(int number) { return std::string(DevPlayerNames::IdPrefix) + ToText(number); }
}  // namespace

void OfflineNetworkService::Created() {
    // AddPlayer reads the preference at the moment of joining, so a later change has to be carried
    // over to the local player already in the room.
    OnUntilDestroyed(CharacterPreference::Changed, [this] {
        for (const TovrikPlayerRef& player : players)
            if (player->isLocal) player->avatarIndex = CharacterPreference::Chosen();
    });
}

// ---- The roster ----

std::string OfflineNetworkService::LocalPlayerId() const { return GameSession::Instance()->LocalPlayerId(); }

int OfflineNetworkService::LocalRank() const {
    const auto local = std::ranges::find_if(players, [](const auto& player) { return player->isLocal; });
    return local == players.end() ? 0 : static_cast<int>(local - players.begin());
}

void OfflineNetworkService::AddPlayer(const TovrikPlayerRef& player) {
    // The size is read before the push, so a player who is not local gets their coming rank as
    // avatar.
    player->avatarIndex = player->isLocal ? CharacterPreference::Chosen() : static_cast<int>(players.size());
    players.push_back(player);
    // Comes before PlayerJoined, so that in a versus room its listeners find as many sides as
    // players.
    RefreshTeams();
    PlayerJoined.Raise(player);
}

void OfflineNetworkService::AddLocalPlayer() {
    AddPlayer(
        std::make_shared<TovrikPlayer>(LocalPlayerId(), GameSession::Instance()->LocalPlayerName(), true, isHost));
}

void OfflineNetworkService::AddSimulated(int number) {
    AddPlayer(std::make_shared<TovrikPlayer>(IdOf(number), DevPlayerNames::At(number), false, false));
}

// Usually the number of players. After a departure somebody may have that one.
int OfflineNetworkService::NextSimulatedNumber() const {
    // With the local player, 1 and 2 in the room and 1 kicked, the size is 2, which is taken, so
    // the result is 3.
    int number = static_cast<int>(players.size());
    while (std::ranges::any_of(players, [&](const auto& player) { return player->id == IdOf(number); })) ++number;
    return number;
}

bool OfflineNetworkService::CanSimulatePlayers() const {
    return DevAccess::CanAddBots() && static_cast<int>(players.size()) < MaxPlayers();
}

void OfflineNetworkService::AddSimulatedPlayer() {
    if (CanSimulatePlayers()) AddSimulated(NextSimulatedNumber());
}

void OfflineNetworkService::KickPlayer(int rank, bool) {
    if (!isHost || !HasRank(rank) || players[static_cast<std::size_t>(rank)]->isLocal) return;
    const auto at = players.begin() + rank;
    // Taken out before the erase, so that the event can still hand over the player once the roster
    // has closed up.
    const TovrikPlayerRef kicked = std::move(*at);
    players.erase(at);
    if (rank < static_cast<int>(teams.size())) teams.erase(teams.begin() + rank);  // the others keep their sides
    RefreshTeams();
    PlayerLeft.Raise(kicked);
}

// ---- What the room agrees on ----

void OfflineNetworkService::RefreshTeams() {
    // Outside a versus room there are no sides. In one, the table is fitted to the roster, with
    // newcomers as None, before Fill gets it.
    if (!IsVersus()) return Empty(teams, TeamsChanged);
    teams.resize(players.size(), TeamSide::None);
    TeamTable::Fill(teams);
    TeamsChanged.Raise();
}

void OfflineNetworkService::SetTeam(int rank, TeamSide side) {
    // None stands for a place without a side and cannot be chosen.
    if (!IsVersus() || rank < 0 || rank >= static_cast<int>(teams.size()) || side == TeamSide::None) return;
    TeamSide& now = teams[static_cast<std::size_t>(rank)];
    if (now == side) return;
    now = side;
    TeamsChanged.Raise();
}

void OfflineNetworkService::PublishThemeSelection(const std::vector<std::string>& entries) {
    selectedThemes = entries;
    SelectedThemesChanged.Raise();
}

void OfflineNetworkService::PublishContentReady(const std::vector<std::string>& missingThemeIds) {
    missingHere = missingThemeIds;
    // Only the local player can lack anything here, so this list holds their rank or nothing.
    missingContent.clear();
    if (!missingHere.empty()) missingContent.push_back(LocalRank());
    ContentReadinessChanged.Raise();
}

std::vector<std::string> OfflineNetworkService::MissingContentFor(int rank) const {
    return rank == LocalRank() ? missingHere : std::vector<std::string>{};
}

void OfflineNetworkService::PublishTableRules(const TableRules& published) {
    // Without earlier rules the comparison fails, so a first publication raises the event.
    if (rules == published) return;
    rules = published;
    RulesChanged.Raise();
}

void OfflineNetworkService::PublishWheelChoice(int victimRank) {
    const auto chooser = static_cast<std::size_t>(LocalRank());
    // Places before the chooser become WheelNotChosen: a local player of rank 1 who picks 0 in an
    // empty table leaves -2, 0.
    if (wheelChoices.size() <= chooser) wheelChoices.resize(chooser + 1, WheelNotChosen);
    wheelChoices[chooser] = victimRank;
    WheelChoicesChanged.Raise();
}

void OfflineNetworkService::PublishWheelChoices(const std::vector<int>& table) {
    wheelChoices = table;
    WheelChoicesChanged.Raise();
}

void OfflineNetworkService::PublishReplayWish() {
    // The local wish counts for the whole room: with three players the ranks become 0, 1, 2.
    replayRanks.resize(players.size());
    std::iota(replayRanks.begin(), replayRanks.end(), 0);
    ReplayWishesChanged.Raise();
}

void OfflineNetworkService::SetRoomVisible(bool isPublic) {
    if (!isHost || isRoomPublic == isPublic) return;
    isRoomPublic = isPublic;
    RoomVisibilityChanged.Raise();
}

// ---- Rooms ----

void OfflineNetworkService::SetStatus(NetworkStatus next) {
    if (status == next) return;
    status = next;
    StatusChanged.Raise(next);
}

std::string OfflineNetworkService::NewRoomCode() {
    std::string code;
    for (int i = 0; i < CodeLength; ++i)
        code += CodeAlphabet[static_cast<std::size_t>(Chance::Range(0, static_cast<int>(CodeAlphabet.size())))];
    return code;
}

void OfflineNetworkService::Vacate() {
    // Stopped first: a routine left running would go on adding players to the next room.
    Stop(search);
    players.clear();
    roomCode.clear();
}

void OfflineNetworkService::Enter(std::string code, bool asHost, bool isPublic) {
    Vacate();
    roomCode = std::move(code);
    isHost = asHost;
    isRoomPublic = isPublic;
}

void OfflineNetworkService::Settle() {
    SetStatus(NetworkStatus::InLobby);
    MatchFound.Raise();
}

void OfflineNetworkService::CreateRoom(bool isPublic, tovrik::RoomMode mode) {
    // Set before anybody joins, since AddPlayer reads the mode for the teams and Arrivals for
    // MaxPlayers.
    roomMode = mode;
    Enter(NewRoomCode(), true, isPublic);
    AddLocalPlayer();
    search = Start(Arrivals());
    Settle();
}

Routine<> OfflineNetworkService::Arrivals() {
    // Checked anew after each arrival, so players added or kicked meanwhile count. Left alone, a
    // new room has its second player after 1.5 seconds and its third after 3.
    while (static_cast<int>(players.size()) < std::min(SimulatedPlayerCount, MaxPlayers())) {
        co_await RealSeconds(SimulatedJoinInterval);
        AddSimulated(NextSimulatedNumber());
    }
}

void OfflineNetworkService::JoinRoom(const std::string& code) {
    std::string wanted = ToUpper(Trim(code));
    // Five characters are a bare code, six one with its region. Another length returns before
    // Enter, so the present room stays as it was.
    if (const std::size_t length = Utf16Length(wanted); length != CodeLength && length != CodeWithRegion) {
        JoinFailed.Raise(Format("Code invalide : {0} caracteres attendus.", CodeWithRegion));
        return;
    }
    Enter(std::move(wanted), false, false);
    // The host goes in first and takes rank 0; the local player follows with rank 1, as a guest
    // because Enter has cleared isHost.
    AddPlayer(std::make_shared<TovrikPlayer>("dev-host", DevPlayerNames::At(0), false, true));
    AddLocalPlayer();
    Settle();
}

void OfflineNetworkService::StartMatchmaking(float timeoutSeconds, float) {
    // A second call during a search changes nothing, not even the timeout.
    if (status == NetworkStatus::Searching) return;
    Vacate();
    SetStatus(NetworkStatus::Searching);
    search = Start(Search(timeoutSeconds));
}

Routine<> OfflineNetworkService::Search(float timeoutSeconds) {
    co_await RealSeconds(simulateMatchFound ? SimulatedSearchSeconds
                                            : std::min<double>(timeoutSeconds, LongestVainSearch));
    if (!simulateMatchFound) {
        // The status leaves Searching before the event, because StartMatchmaking turns calls down
        // while it lasts.
        SetStatus(NetworkStatus::Disconnected);
        MatchmakingTimedOut.Raise();
        co_return;
    }
    isHost = isRoomPublic = true;
    roomCode = NewRoomCode();
    AddLocalPlayer();
    // The local player is part of the count: 3 lies within the bounds of both modes, which leaves
    // 2 others, numbered 0 and 1.
    const int others = std::clamp(SimulatedPlayerCount, MinPlayers(), MaxPlayers()) - 1;
    for (int number = 0; number < others; ++number) AddSimulated(number);
    Settle();
}

void OfflineNetworkService::CancelMatchmaking() {
    Vacate();
    SetStatus(NetworkStatus::Disconnected);
}

void OfflineNetworkService::LeaveMatch() {
    Stop(search);
    // Emptied from the back, so the ranks of those still present hold while PlayerLeft is raised.
    // The copy keeps the player alive past pop_back.
    while (!players.empty()) {
        const TovrikPlayerRef last = players.back();
        players.pop_back();
        PlayerLeft.Raise(last);
    }
    roomMode = RoomMode::Classic;
    Empty(selectedThemes, SelectedThemesChanged);
    Empty(teams, TeamsChanged);
    // The exchange clears the rules and tells whether there were any, so the event follows a real
    // change.
    if (std::exchange(rules, std::nullopt)) RulesChanged.Raise();
    // Has to precede the next line, which raises the event for both lists.
    missingContent.clear();  // filled together with the themes
    Empty(missingHere, ContentReadinessChanged);
    ResetWheelChoices();
    ClearReplayWishes();
    roomCode.clear();
    // Comes last, so that listeners to StatusChanged find the room already emptied.
    SetStatus(NetworkStatus::Disconnected);
}

void OfflineNetworkService::RequestStartGame(std::int32_t) {
    if (status == NetworkStatus::InLobby) SetStatus(NetworkStatus::InGame);
}

void OfflineNetworkService::ReopenRoom() {
    if (status == NetworkStatus::InGame) SetStatus(NetworkStatus::InLobby);
    // Done whatever the status was, so the next vote starts from nobody.
    ClearReplayWishes();
}

}  // namespace tovrik
