// What penalties do to a take: what is heard in its place, how it sounds, and what they leave of its score.
#pragma once
#include "audio/AudioSamples.h"
#include "engine/base/Workers.h"
#include "engine/sound/AudioClip.h"
#include "gameplay/PlayerDirectory.h"
#include "gameplay/PlayerRecording.h"
#include "gameplay/RoundSettings.h"

namespace tovrik {

class TakePenalties {
public:
    TakePenalties(const PlayerDirectory& players, const RoundSettings& settings)
        : players(players), settings(settings) {}

    // What the wheel gave the player for the next take belongs to this one.
    void Consume(TovrikPlayer& player, PlayerRecording& recording) const;
    // What is scored and, with its effects, heard: the take itself or what a penalty puts in its place.
    AudioSamplesRef Substitute(const TovrikPlayerRef& player, const PlayerRecording& recording) const;
    // A worker makes what is heard: some effects take as long as a whole frame.
    WorkerTask<AudioClipRef> Render(const TovrikPlayerRef& player, const PlayerRecording& recording,
                                    const AudioSamplesRef& clean) const;
    float Roll(const TovrikPlayerRef& player, const PlayerRecording& recording, MalusType type) const;  // -1: has none
    static float Weigh(PlayerRecording& recording);  // answers the product of their divisors

private:
    int RankOf(const TovrikPlayerRef& player) const;
    AudioSamplesRef Prepare(const AudioSamplesRef& samples) const;
    AudioSamplesRef Decode(const PlayerRecording& recording) const;
    AudioSamplesRef Swap(const TovrikPlayerRef& player, const PlayerRecording& recording,
                         const AudioSamplesRef& clean) const;
    AudioSamplesRef Crap(const TovrikPlayerRef& player, const PlayerRecording& recording,
                         const AudioSamplesRef& clean) const;
    AudioSamplesRef WitchBlend(const TovrikPlayerRef& player, const PlayerRecording& recording,
                               const AudioSamplesRef& heard) const;

    const PlayerDirectory& players;
    const RoundSettings& settings;
};

}  // namespace tovrik
