// Eight combs side by side make the echoes of a room, four allpasses in a row blur them together.
#include <algorithm>
#include <array>
#include <cmath>

#include "audio/AudioSampleUtils.h"
#include "audio/effects/MalusEffects.h"

namespace tovrik {

namespace {

constexpr std::array CombSeconds = {0.0437f, 0.0411f, 0.0491f, 0.0463f, 0.0521f, 0.0547f, 0.0577f, 0.0603f};
constexpr std::array AllpassSeconds = {0.0126f, 0.0100f, 0.0077f, 0.0051f};
constexpr float LongestTailSeconds = 2.5f;

std::vector<float> DelayLine(int rate, float seconds) {
    return std::vector<float>(static_cast<std::size_t>(std::max(1, AudioSampleUtils::SampleCount(rate, seconds))));
}

void AddComb(std::vector<float>& out, const std::vector<float>& in, std::vector<float> line, float feedback,
             float damping) {
    float dull = 0;  // each round trip loses treble, as off a wall
    std::size_t at = 0;
    for (std::size_t i = 0; i < in.size(); ++i) {
        float heard = line[at];
        out[i] += heard;
        dull = damping * dull + (1 - damping) * heard;
        line[at] = feedback * dull + in[i];
        if (++at == line.size()) at = 0;
    }
}

void PassAll(std::vector<float>& sound, std::vector<float> line) {
    std::size_t at = 0;
    for (float& sample : sound) {
        float heard = line[at];
        line[at] = 0.5f * heard + sample;
        sample = heard - sample;
        if (++at == line.size()) at = 0;
    }
}

}  // namespace

AudioSamplesRef MalusEffects::RoomReverb(const AudioSamplesRef& source, float roomSeconds, float wet,
                                         float predelaySeconds, float damping) {
    if (!source || source->IsEmpty() || !(wet > 0)) return source;
    roomSeconds = std::clamp(roomSeconds, 0.2f, 6.0f);
    wet = std::min(wet, 1.0f);
    damping = std::clamp(damping, 0.0f, 1.0f);
    int rate = source->SampleRate();
    int predelay = std::max(0, AudioSampleUtils::SampleCount(rate, predelaySeconds));
    int tail = AudioSampleUtils::SampleCount(rate, std::min(roomSeconds, LongestTailSeconds));

    const std::vector<float>& dry = source->Data();
    std::vector<float> in(dry.size() + static_cast<std::size_t>(predelay + tail));
    std::copy(dry.begin(), dry.end(), in.begin() + predelay);
    std::vector<float> room(in.size());
    for (float seconds : CombSeconds)  // each fades by 60 dB over the room's time
        AddComb(room, in, DelayLine(rate, seconds), std::pow(10.0f, -3 * seconds / roomSeconds), damping);
    for (float& sample : room) sample *= 1.0f / CombSeconds.size();
    for (float seconds : AllpassSeconds) PassAll(room, DelayLine(rate, seconds));

    for (std::size_t i = 0; i < room.size(); ++i) room[i] = (1 - wet) * (i < dry.size() ? dry[i] : 0) + wet * room[i];
    float peak = AudioSampleUtils::Peak(room);
    if (peak > PeakCeiling)
        for (float& sample : room) sample *= PeakCeiling / peak;
    return AudioSamples::Make(std::move(room), rate);
}

}  // namespace tovrik
