#include "gameplay/RemoteTakes.h"

#include <algorithm>

#include "audio/AudioSampleUtils.h"
#include "audio/WavCodec.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/scene/World.h"

namespace tovrik {

namespace {

constexpr float LongestTakeSeconds = 15;  // of a peer; honest ones stay far below
constexpr std::size_t LongestTakeBytes = std::size_t(15) * 48'000 * 2;
constexpr std::size_t MostTakesOfStrangers = 32;  // whose sender may still become known

// What is kept of a peer's take: nothing of one that can't be played, and no more than is ever heard.
ByteList AcceptTake(const ByteList& wav) {
    const std::span<const std::uint8_t> readable(wav.data(), std::min(wav.size(), LongestTakeBytes));
    const AudioSamplesRef take = AudioSampleUtils::AcceptPeerTake(WavCodec::Decode(readable));
    if (!take) return {};
    if (readable.size() == wav.size() && take->Duration() <= LongestTakeSeconds) return wav;
    return WavCodec::Encode(AudioSampleUtils::Crop(take, 0, LongestTakeSeconds));
}

}  // namespace

void RemoteTakes::Receive(int token, int round, const ByteList& wav) {
    if (round < std::max(players.Game().CurrentRound(), 0) || round >= players.Game().RoundCount()) return;
    const TovrikPlayerRef player = players.OfToken(token);
    if (!player) {
        Log::Warning(Format("[Round] Prise recue du jeton {0}, qui ne designe plus ", token) +
                     Format("personne ({0} joueurs) : elle est ignoree.", players.Roster().size()));
        if (takes.size() >= MostTakesOfStrangers && !takes.contains({token, round})) return;
    }
    ByteList take = AcceptTake(wav);
    const PlayerRecordingRef recording = player ? players.Game().GetRecording(player->id, round) : nullptr;
    if (recording && !recording->HasAudio()) recording->audioData = take;
    takes[{token, round}] = std::move(take);
}

void RemoteTakes::NoteProgress() { progressAt = world->realTime; }

int RemoteTakes::SettledCount() const {
    const int round = players.Game().CurrentRound();
    return static_cast<int>(std::ranges::count_if(players.Game().Players(), [&](const TovrikPlayerRef& player) {
        if (!player->isConnected) return false;
        if (player->isLocal) return true;
        const PlayerRecordingRef recording = players.Game().GetRecording(player->id, round);
        if (recording && recording->HasAudio()) return true;
        const int token = players.TokenOf(player);
        return token >= 0 && takes.contains({token, round});
    }));
}

bool RemoteTakes::Claim(int token, PlayerRecording& recording) {
    const auto take = takes.find({token, recording.roundIndex});
    if (take == takes.end()) return recording.HasAudio();
    recording.audioData = std::move(take->second);
    takes.erase(take);
    return true;
}

bool RemoteTakes::IsWorthWaiting(double since, double patience) const {
    return world->realTime < std::min(std::max(since, progressAt) + patience, since + 3 * patience);
}

void RemoteTakes::ForgetBefore(int round) {
    std::erase_if(takes, [&](const auto& take) { return take.first.second < round; });
}

}  // namespace tovrik
