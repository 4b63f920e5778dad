// The room and match contract between the game and its transport. Exactly one service is installed, at start-up.
// Ranks are indices into Players(); tokens name a player's connection and survive changes of rank.
#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/scene/Event.h"
#include "gameplay/RoundPhase.h"
#include "gameplay/TableRules.h"
#include "gameplay/TovrikPlayer.h"
#include "networking/RoomListing.h"
#include "networking/ServiceHolder.h"

namespace tovrik {

enum class NetworkStatus : std::uint8_t { Disconnected = 0, Searching = 1, InLobby = 2, InGame = 3, Failed = 4 };

// Members that only the host may use do nothing on other devices. Events are raised after the state they announce.
class INetworkService : public HeldService<INetworkService> {
public:
    static constexpr int WheelNotChosen = -2;  // in WheelChoices: this player has not chosen yet
    static constexpr int WheelNothingToChoose = -1;

    // Room and roster
    virtual NetworkStatus Status() const = 0;
    virtual bool IsHost() const = 0;
    virtual std::string LocalPlayerId() const = 0;
    virtual const std::vector<TovrikPlayerRef>& Players() const = 0;
    virtual int MinPlayers() const = 0;
    virtual bool CanSimulatePlayers() const = 0;
    virtual void AddSimulatedPlayer() = 0;
    virtual int MaxPlayers() const = 0;
    virtual tovrik::RoomMode RoomMode() const = 0;
    virtual std::string RoomCode() const = 0;  // what others type to join; empty outside a room
    virtual std::string SessionName() const = 0;
    virtual bool IsRoomPublic() const = 0;
    Event<NetworkStatus> StatusChanged;
    Event<TovrikPlayerRef> PlayerJoined, PlayerLeft;

    // Connection and change of host
    virtual bool IsMigrating() const = 0;
    virtual bool IdentitiesPending() const = 0;
    virtual bool LostConnection() const = 0;  // the last drop was the connection's, not the host leaving
    Event<> HostMigrationStarted;
    Event<> HostMigrationFinished;  // in the very frame in which IsMigrating ends; never after a failure

    // Outcome of creating, joining and searching
    Event<> MatchFound, MatchmakingTimedOut;
    Event<std::string> JoinFailed;  // a text ready to be shown

    // -1 for what matches no player
    virtual int TokenOf(int rank) const = 0;
    virtual int RankOf(int token) const = 0;

    // Takes: token, round, WAV bytes (empty for a silent take)
    Event<int, int, std::vector<std::uint8_t>> RecordingReceived;
    Event<float> RecordingProgress;
    virtual void PublishRecording(int rank, int roundIndex, std::span<const std::uint8_t> wav) = 0;

    // Scores: token, round, final score, performance (-1: none given)
    Event<int, int, int, int> ScoreReceived;
    virtual void PublishScore(int rank, int roundIndex, int finalScore, int performance) = 0;
    // Also of a player who has left: tokens are never given twice in a room.
    virtual void PublishScoreOf(int /*token*/, int /*roundIndex*/, int /*finalScore*/, int /*performance*/) {}

    // Round sounds and lent sounds
    virtual const std::vector<std::string>& RoundSoundIds() const = 0;
    virtual std::int32_t RoundSoundsSeed() const = 0;
    Event<> RoundSoundsChanged;
    virtual void PublishRoundSounds(const std::vector<std::string>& soundIds, std::int32_t seed) = 0;
    virtual int LendSound(std::span<const std::uint8_t> record, bool everyone) = 0;  // how many players it went to
    virtual bool HasMobileGuests() const = 0;

    // Themes and who has them
    virtual const std::vector<std::string>& SelectedThemes() const = 0;
    Event<> SelectedThemesChanged;
    virtual void PublishThemeSelection(const std::vector<std::string>& entries) = 0;
    virtual void PublishContentReady(const std::vector<std::string>& missingThemeIds) = 0;
    virtual std::vector<std::string> MissingContentFor(int rank) const = 0;
    virtual bool HasAnnouncedContent(int rank) const = 0;
    virtual std::vector<int> PlayersMissingContent() const = 0;
    Event<> ContentReadinessChanged;

    // Teams of a versus room
    virtual const std::vector<TeamSide>& Teams() const = 0;
    Event<> TeamsChanged;
    virtual void SetTeam(int rank, TeamSide side) = 0;

    // Table rules: none until the host published them
    virtual std::optional<TableRules> Rules() const = 0;
    Event<> RulesChanged;
    virtual void PublishTableRules(const TableRules& rules) = 0;

    // Wheel choices, by the chooser's rank
    virtual void PublishWheelChoice(int victimRank) = 0;
    virtual const std::vector<int>& WheelChoices() const = 0;
    Event<> WheelChoicesChanged;
    virtual void ResetWheelChoices() = 0;
    virtual void PublishWheelChoices(const std::vector<int>& table) = 0;

    // Visibility and moderation
    Event<> RoomVisibilityChanged;
    virtual void SetRoomVisible(bool isPublic) = 0;
    virtual void KickPlayer(int rank, bool ban) = 0;
    virtual void RequestBanKick(const std::string& steamId) = 0;

    // Rooms
    virtual void CreateRoom(bool isPublic, tovrik::RoomMode mode) = 0;
    virtual void JoinRoom(const std::string& code) = 0;
    virtual void StartMatchmaking(float timeoutSeconds, float joinOnlySeconds) = 0;
    virtual void CancelMatchmaking() = 0;
    virtual void LeaveMatch() = 0;
    virtual void RequestStartGame(std::int32_t gameSeed) = 0;
    virtual void ReopenRoom() = 0;

    // The rematch vote
    virtual std::vector<int> PlayersWantingReplay() const = 0;
    Event<> ReplayWishesChanged;
    virtual void PublishReplayWish() = 0;
    virtual void ClearReplayWishes() = 0;

    // Room browsing
    virtual const std::vector<RoomListing>& Rooms() const = 0;
    Event<> RoomsChanged;
    virtual bool IsBrowsing() const = 0;
    virtual std::string BrowsedRegion() const = 0;
    virtual void BrowseRooms(const std::string& regionCode) = 0;
    virtual void StopBrowsing() = 0;
};

class NetworkServices : public ServiceHolder<INetworkService> {
public:
    static INetworkService* Current();  // none, with an error in the log, when nothing is installed
    static bool IsInstalled() { return installed != nullptr; }
};

}  // namespace tovrik
