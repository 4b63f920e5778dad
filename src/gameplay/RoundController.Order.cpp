#include "gameplay/RoundController.h"

#include <numeric>
#include <utility>

#include "backend/PlayerProgress.h"
#include "gameplay/DeterministicDraw.h"
#include "gameplay/TableSettings.h"
#include "gameplay/VersusRules.h"

namespace tovrik {

namespace {

constexpr int OrderSalt = 20306, RoundFactor = 31;

}  // namespace

bool RoundController::ShuffledOrder() {
    return MatchStateProvider::ValueOr(&IMatchState::ShuffleOrder, TableSettings::ShuffleOrder());
}

std::vector<int> RoundController::PlaybackOrder() const {
    if (State().IsVersus()) return VersusPlaybackOrder();
    std::vector<int> order(State().Players().size());
    std::iota(order.begin(), order.end(), 0);
    if (!ShuffledOrder()) return order;
    for (int i = static_cast<int>(order.size()) - 1; i > 0; --i) {
        const int other =
            DeterministicDraw::Index(State().Seed(), OrderSalt, i + State().CurrentRound() * RoundFactor, i + 1);
        std::swap(order[static_cast<std::size_t>(i)], order[static_cast<std::size_t>(other)]);
    }
    return order;
}

std::vector<int> RoundController::VersusPlaybackOrder() const {
    const int draw = ShuffledOrder()
                         ? DeterministicDraw::Index(State().Seed(), OrderSalt, State().CurrentRound() * RoundFactor, 2)
                         : 0;
    const TeamSide first = draw == 1 ? TeamSide::Blue : TeamSide::Red;
    std::vector<int> order;
    AddTeam(order, first);
    AddTeam(order, first == TeamSide::Red ? TeamSide::Blue : TeamSide::Red);
    AddTeam(order, TeamSide::None);
    return order;
}

void RoundController::AddTeam(std::vector<int>& order, TeamSide side) const {
    for (int i = 0; i < static_cast<int>(State().Players().size()); ++i)
        if (State().TeamOf(i) == side) order.push_back(i);
}

// By id: the list of players may be put in another order while the round is played.
void RoundController::FreezePlaybackOrder() {
    if (roundOrderRound == State().CurrentRound() && !roundOrderIds.empty()) return;
    roundOrderRound = State().CurrentRound();
    roundOrderIds.clear();
    for (const int index : PlaybackOrder())
        roundOrderIds.push_back(State().Players()[static_cast<std::size_t>(index)]->id);
}

void RoundController::MarkPlayed(const std::string& playerId) {
    if (playedRound != State().CurrentRound()) playedThisRound.clear();
    playedRound = State().CurrentRound();
    playedThisRound.insert(playerId);
}

bool RoundController::HasPlayed(const std::string& playerId) const {
    return playedRound == State().CurrentRound() && playedThisRound.contains(playerId);
}

void RoundController::AnnounceTeamTurn(int index) {
    if (!State().IsVersus()) return;
    const TeamSide side = State().TeamOf(index);
    if (side == announcedTeam && State().CurrentRound() == announcedTeamRound) return;
    announcedTeam = side;
    announcedTeamRound = State().CurrentRound();
    TeamTurnStarted.Raise(side, State().TeamCount(side));
}

void RoundController::RecordRoundWin() {
    const int round = State().CurrentRound();
    if (std::exchange(roundWinRecorded, round) == round) return;
    int takes = 0;
    PlayerRecordingRef winner;  // of equal ones the earliest
    for (const PlayerRecordingRef& take : State().Recordings()) {
        if (take->roundIndex != round) continue;
        ++takes;
        if (!winner || take->EffectiveScore() > winner->EffectiveScore()) winner = take;
    }
    if (takes < 2) return;
    const TovrikPlayerRef player = State().FindPlayer(winner->playerId);
    if (player && player->isLocal) PlayerProgress::Record(Objective::WinRound);
}

bool RoundController::VersusOver() const {
    const GameState& state = State();
    return state.IsVersus() && (VersusRules::Reached(state.TeamScore(TeamSide::Blue), state.TeamScore(TeamSide::Red),
                                                     state.VersusTarget()) ||
                                state.ForfeitedTeam() != TeamSide::None);
}

}  // namespace tovrik
