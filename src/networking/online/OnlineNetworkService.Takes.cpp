// Takes, their scores, and sounds that the host lends.
#include "networking/online/OnlineNetworkService.h"

#include <algorithm>
#include <cstdlib>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "networking/online/RoundMessages.h"

namespace tovrik {

void OnlineNetworkService::PublishRecording(int rank, int roundIndex, std::span<const std::uint8_t> wav) {
    if (!line.IsInSession()) return;
    const int token = TokenOf(rank);
    if (token < 0) {
        Log::Warning(
            Format("[Reseau] Prise du rang {0} sans jeton : ce rang ne "
                   "designe personne dans le roster, elle n'est pas diffusee.",
                   rank));
        return;
    }
    const ByteList audio = RoundMessages::Pack(wav);
    const ByteList body = RoundMessages::WriteTake({.token = token, .round = roundIndex, .audio = audio});
    const int others = IsHost() ? std::max(seats.Count(), 1) - 1 : 1;
    Log::Info(
        Format("[Reseau] Prise du rang {0} (jeton {1}), manche {2} : "
               "{3:0.0} Ko de WAV ramenes a {4:0.0} Ko, vers {5} destinataire(s).",
               rank, token, roundIndex + 1, double(wav.size()) / 1024, double(audio.size()) / 1024, others));
    if (IsHost())
        line.Broadcast(Channels::Takes, body);
    else
        line.SendToHost(Channels::Takes, body);
}

// Each player has one take a round. Whoever sends more would use up the line on which the host passes on everybody's.
bool OnlineNetworkService::IsTakeExpected(int token, int round) {
    const int current = match && match->IsReady() ? std::max(match->Round(), 0) : 0;
    if (std::abs(round - current) > 1) return false;
    std::erase_if(takesPassedOn, [&](const auto& take) { return std::abs(take.second - current) > 1; });
    return takesPassedOn.emplace(token, round).second;
}

// The host passes a take on as it came, but only its owner's.
void OnlineNetworkService::ReceiveTake(int sender, Body body) {
    const auto take = RoundMessages::TryReadTake(body);
    if (!take) {
        Log::Warning(Format("[Reseau] Paquet de prise illisible ({0} octets), ignore.", body.size()));
        return;
    }
    if (IsHost()) {
        if (take->token != sender || !IsTakeExpected(take->token, take->round)) return;
        line.Broadcast(Channels::Takes, body, sender);
    }
    RecordingReceived.Raise(take->token, take->round, RoundMessages::Unpack(take->audio));
}

void OnlineNetworkService::PublishScore(int rank, int roundIndex, int finalScore, int performance) {
    PublishScoreOf(TokenOf(rank), roundIndex, finalScore, performance);
}

void OnlineNetworkService::PublishScoreOf(int token, int roundIndex, int finalScore, int performance) {
    if (!line.IsActingHost() || token < 0) return;
    line.Broadcast(Channels::Scores, RoundMessages::WriteScore({token, roundIndex, finalScore, performance}));
}

void OnlineNetworkService::ReceiveScore(Body body) {
    if (const auto score = RoundMessages::TryReadScore(body))
        ScoreReceived.Raise(score->token, score->round, score->finalScore, score->performance);
    else
        Log::Warning(Format("[Reseau] Note illisible ({0} octets), ignoree.", body.size()));
}

int OnlineNetworkService::LendSound(std::span<const std::uint8_t> record, bool everyone) {
    if (!line.IsActingHost() || record.empty()) return 0;
    std::vector<int> borrowers;
    for (const PlayerInfo& player : runner->Players()) {
        if (player.id == runner->LocalPlayer()) continue;
        const int rank = RankOf(player.id);
        if (everyone || (rank >= 0 && seats[rank]->isMobile)) borrowers.push_back(player.id);
    }
    if (borrowers.empty() || !runner->SendTo(borrowers, Channels::Loans, record)) return 0;
    return static_cast<int>(borrowers.size());
}

bool OnlineNetworkService::HasMobileGuests() const {
    return std::ranges::any_of(Players(), [](const auto& player) { return player->isMobile && !player->isLocal; });
}

}  // namespace tovrik
