// A room on this device alone: simulated players arrive, and what a host would send to guests is simply kept. The round
// engine then plays whole games as the host; there is no match state.
#pragma once
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "networking/NetworkService.h"

namespace tovrik {

// Keeps the room in its own fields, which the getters read without changing anything. The status
// goes from Disconnected to InLobby, by way of Searching for a random search, then to InGame;
// ReopenRoom leads back to the lobby and LeaveMatch to Disconnected. Overrides with an empty body
// accept the call, keep nothing and raise no event.
class OfflineNetworkService final : public Component, public INetworkService {
public:
    // The arrivals stop here, but AddSimulatedPlayer can fill the room further, up to MaxPlayers.
    static constexpr int SimulatedPlayerCount = 3;  // that a room grows to, the local player included
    // Real seconds: the wait of a search that succeeds, and the pause before each arrival in a
    // created room.
    static constexpr double SimulatedSearchSeconds = 2.5, SimulatedJoinInterval = 1.5;
    bool simulateMatchFound = true;  // false: a random search finds nobody

    NetworkStatus Status() const override { return status; }
    bool IsHost() const override { return isHost; }
    std::string LocalPlayerId() const override;
    const std::vector<TovrikPlayerRef>& Players() const override { return players; }
    // A classic room is playable by the local player alone; a versus room needs somebody on the
    // other side.
    int MinPlayers() const override { return IsVersus() ? 2 : 1; }
    bool CanSimulatePlayers() const override;
    void AddSimulatedPlayer() override;
    int MaxPlayers() const override { return IsVersus() ? 4 : 5; }
    tovrik::RoomMode RoomMode() const override { return roomMode; }
    std::string RoomCode() const override { return roomCode; }
    // The room code doubles as the name of the session, so both are empty outside a room.
    std::string SessionName() const override { return roomCode; }
    bool IsRoomPublic() const override { return isRoomPublic; }

    bool IsMigrating() const override { return false; }
    bool IdentitiesPending() const override { return false; }
    bool LostConnection() const override { return false; }
    // Token and rank are the same number here: with three players 2 gives 2, while 3 and -1 give
    // -1.
    int TokenOf(int rank) const override { return HasRank(rank) ? rank : -1; }
    int RankOf(int token) const override { return TokenOf(token); }

    void PublishRecording(int, int, std::span<const std::uint8_t>) override {}
    void PublishScore(int, int, int, int) override {}
    const std::vector<std::string>& RoundSoundIds() const override { return noTexts; }
    std::int32_t RoundSoundsSeed() const override { return 0; }
    void PublishRoundSounds(const std::vector<std::string>&, std::int32_t) override {}
    int LendSound(std::span<const std::uint8_t>, bool) override { return 0; }
    bool HasMobileGuests() const override { return false; }

    const std::vector<std::string>& SelectedThemes() const override { return selectedThemes; }
    void PublishThemeSelection(const std::vector<std::string>& entries) override;
    void PublishContentReady(const std::vector<std::string>& missingThemeIds) override;
    std::vector<std::string> MissingContentFor(int rank) const override;
    // Nobody has to be waited for: a rank counts as announced even before PublishContentReady.
    bool HasAnnouncedContent(int) const override { return true; }
    std::vector<int> PlayersMissingContent() const override { return missingContent; }

    const std::vector<TeamSide>& Teams() const override { return teams; }
    void SetTeam(int rank, TeamSide side) override;
    std::optional<TableRules> Rules() const override { return rules; }
    void PublishTableRules(const TableRules& published) override;

    void PublishWheelChoice(int victimRank) override;
    const std::vector<int>& WheelChoices() const override { return wheelChoices; }
    void ResetWheelChoices() override { Empty(wheelChoices, WheelChoicesChanged); }
    void PublishWheelChoices(const std::vector<int>& table) override;

    void SetRoomVisible(bool isPublic) override;
    void KickPlayer(int rank, bool ban) override;
    void RequestBanKick(const std::string&) override {}

    void CreateRoom(bool isPublic, tovrik::RoomMode mode) override;
    void JoinRoom(const std::string& code) override;
    void StartMatchmaking(float timeoutSeconds, float joinOnlySeconds) override;
    void CancelMatchmaking() override;
    void LeaveMatch() override;
    void RequestStartGame(std::int32_t gameSeed) override;
    void ReopenRoom() override;

    std::vector<int> PlayersWantingReplay() const override { return replayRanks; }
    void PublishReplayWish() override;
    void ClearReplayWishes() override { Empty(replayRanks, ReplayWishesChanged); }

    const std::vector<RoomListing>& Rooms() const override { return noRooms; }
    bool IsBrowsing() const override { return false; }
    std::string BrowsedRegion() const override { return {}; }
    // The list stays empty and IsBrowsing false, whatever region is asked for.
    void BrowseRooms(const std::string&) override {}
    void StopBrowsing() override {}

private:
    void Created() override;

    bool IsVersus() const { return roomMode == RoomMode::Versus; }
    // To be asked before a rank is cast to an index: a negative one would turn into a huge number.
    bool HasRank(int rank) const { return rank >= 0 && rank < static_cast<int>(players.size()); }
    int LocalRank() const;  // 0 when nobody here is local
    // Clears before it raises, so listeners read the empty list. One that was empty already stays
    // silent, which lets LeaveMatch reset everything without needless events.
    template <class T> static void Empty(std::vector<T>& list, Event<>& changed) {
        if (list.empty()) return;
        list.clear();
        changed.Raise();
    }

    void SetStatus(NetworkStatus next);
    void Vacate();  // whatever room there was, without a word
    // Adds no players: the caller does, because the order of joining decides the ranks.
    void Enter(std::string code, bool asHost, bool isPublic);
    void Settle();  // all are in: the lobby may open
    // The one way into the roster, for local, simulated and host players alike, so avatar, teams
    // and event are settled in one place.
    void AddPlayer(const TovrikPlayerRef& player);
    void AddLocalPlayer();
    void AddSimulated(int number);
    int NextSimulatedNumber() const;
    void RefreshTeams();
    static std::string NewRoomCode();
    // Ends by itself once the room has grown to its size; a player kicked after that is not
    // replaced.
    Routine<> Arrivals();
    Routine<> Search(float timeoutSeconds);

    NetworkStatus status = NetworkStatus::Disconnected;
    // The index is the rank, so an erase moves those behind it down by one. In a versus room teams
    // goes by the same index.
    std::vector<TovrikPlayerRef> players;
    // One slot serves both routines, since Vacate stops the old one before a new one starts.
    Ref<Task> search;  // or the arrivals
    // JoinRoom clears it; creating a room or finding a match sets it again.
    bool isHost = true;
    tovrik::RoomMode roomMode = RoomMode::Classic;
    std::string roomCode;
    bool isRoomPublic = true;
    std::vector<std::string> selectedThemes;
    std::optional<TableRules> rules;
    std::vector<TeamSide> teams;
    std::vector<int> missingContent;       // ranks
    std::vector<std::string> missingHere;  // themes that the local player lacks
    // By the chooser's rank. Grows on demand, so it may be shorter than the roster.
    std::vector<int> wheelChoices;
    std::vector<int> replayRanks;

    // RoundSoundIds and Rooms return references, so their empty lists have to live as long as the
    // service.
    const std::vector<std::string> noTexts;
    const std::vector<RoomListing> noRooms;
};

}  // namespace tovrik
