// What is kept of a recording: it begins with the start signal, and goes on after the length of the imitated sound only
// while the voice does.
#pragma once
#include "audio/AudioSamples.h"

namespace tovrik {

struct RecordingResult;

struct TakeRules {
    float seconds = 0;      // of the imitated sound
    float tailSeconds = 0;  // that a take may go on after it
    // The voice has stopped where it is so long quieter than this part of its own loudness, or than silence.
    float gapSeconds = 0, quietShare = 0;
    float silenceRms = 0;
};

struct TakeCut {
    AudioSamplesRef samples;  // never none
    float rms = 0;
    bool isSilent = false;  // nobody was heard: there is no take
};
// `goAt` is the moment of the start signal, in seconds since the recording was asked for.
TakeCut CutTake(const RecordingResult& recording, float goAt, const TakeRules& rules);

}  // namespace tovrik
