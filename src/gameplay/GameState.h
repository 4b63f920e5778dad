// The game in progress on this device: players, rounds, sounds and takes. One exists, owned by the session.
#pragma once
#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "gameplay/PlayerRecording.h"
#include "gameplay/RoundPhase.h"
#include "gameplay/TovrikPlayer.h"

namespace tovrik {

class SoundReference;
class SoundTheme;
using SoundReferenceRef = std::shared_ptr<SoundReference>;
using SoundThemeRef = std::shared_ptr<SoundTheme>;

class GameState {
public:
    static constexpr int RoundsPerGame = 5;

    int RoundCount() const { return roundCount; }
    int CurrentRound() const { return currentRound; }  // from 0; -1 before the first round
    void SetCurrentRound(int round) { currentRound = round; }
    RoundPhase Phase() const { return phase; }
    void SetPhase(RoundPhase next) { phase = next; }
    int CurrentRecordingPlayerIndex() const { return currentRecordingPlayerIndex; }
    void SetCurrentRecordingPlayerIndex(int index) { currentRecordingPlayerIndex = index; }
    std::int32_t Seed() const { return seed; }

    // In the order of the room's roster: an index here is a player's rank.
    const std::vector<TovrikPlayerRef>& Players() const { return players; }
    const std::vector<SoundReferenceRef>& RoundSounds() const { return roundSounds; }  // places may be empty
    const std::vector<PlayerRecordingRef>& Recordings() const { return recordings; }

    SoundReferenceRef CurrentSound() const;
    TovrikPlayerRef CurrentRecordingPlayer() const;
    TovrikPlayerRef LocalPlayer() const;
    bool IsLastRound() const { return currentRound >= roundCount - 1; }

    // Begins a game with the present players. `teams` counts only with one side per player.
    void StartGame(const SoundThemeRef& theme, std::int32_t gameSeed, int rounds,
                   const std::set<std::string>* excludedSoundIds = nullptr, const std::vector<TeamSide>& teams = {});
    bool AdvanceRound();     // false on the last round
    void ResetForRematch();  // keeps players, teams, seed and round count
    void Reset();            // keeps teams, seed and round count

    void AddPlayer(const TovrikPlayerRef& player);  // none and known ids are ignored
    void RemovePlayer(const std::string& playerId);
    TovrikPlayerRef FindPlayer(const std::string& playerId) const;
    // Players that it lacks keep their order at the end. Each keeps their side.
    void ReorderLike(const std::vector<TovrikPlayerRef>& reference);

    PlayerRecordingRef GetRecording(const std::string& playerId, int round) const;
    PlayerRecordingRef AddRecording(PlayerRecordingRef recording);
    void OverrideRoundSounds(const std::vector<SoundReferenceRef>& sounds);  // an empty list changes nothing
    // The room knows now who somebody is. Whoever began the game as a stranger is that player, and so are their takes.
    void Rekey(const std::string& previousId, const TovrikPlayer& known);

    bool IsVersus() const { return !playerTeams.empty(); }
    int VersusTarget() const;
    TeamSide TeamOf(int index) const;
    int TeamScore(TeamSide side) const;
    int ConnectedInTeam(TeamSide side) const;
    int TeamCount(TeamSide side) const;
    TeamSide ForfeitedTeam() const;  // the side whose players have all left while the other still plays

    std::vector<TovrikPlayerRef> GetRanking() const;  // highest score first; of equal ones the same on every device

private:
    int roundCount = RoundsPerGame;
    std::vector<TovrikPlayerRef> players;
    int currentRound = -1;
    RoundPhase phase = RoundPhase::Idle;
    int currentRecordingPlayerIndex = -1;
    std::int32_t seed = 0;
    std::vector<SoundReferenceRef> roundSounds;
    std::vector<PlayerRecordingRef> recordings;
    std::vector<TeamSide> playerTeams;
};

}  // namespace tovrik
