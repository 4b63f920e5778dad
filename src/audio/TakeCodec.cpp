#include "audio/TakeCodec.h"

#include <algorithm>
#include <array>

#include "audio/WavCodec.h"
#include "engine/base/Binary.h"

namespace tovrik {

namespace {

constexpr std::array<int, 89> StepTable = {
    7,    8,     9,     10,    11,    12,    13,    14,    16,    17,    19,    21,    23,    25,   28,
    31,   34,    37,    41,    45,    50,    55,    60,    66,    73,    80,    88,    97,    107,  118,
    130,  143,   157,   173,   190,   209,   230,   253,   279,   307,   337,   371,   408,   449,  494,
    544,  598,   658,   724,   796,   876,   963,   1060,  1166,  1282,  1411,  1552,  1707,  1878, 2066,
    2272, 2499,  2749,  3024,  3327,  3660,  4026,  4428,  4871,  5358,  5894,  6484,  7132,  7845, 8630,
    9493, 10442, 11487, 12635, 13899, 15289, 16818, 18500, 20350, 22385, 24623, 27086, 29794, 32767};
constexpr std::array<int, 16> IndexTable = {-1, -1, -1, -1, 2, 4, 6, 8, -1, -1, -1, -1, 2, 4, 6, 8};

// Both sides follow the same predictor and step, so that errors never add up.
struct AdpcmStream {
    int predictor = 0;
    int index = 0;

    int Decode(int code) {
        int step = StepTable[static_cast<std::size_t>(index)];
        int delta = step >> 3;
        if (code & 4) delta += step;
        if (code & 2) delta += step >> 1;
        if (code & 1) delta += step >> 2;
        predictor = std::clamp(code & 8 ? predictor - delta : predictor + delta, -32768, 32767);
        index =
            std::clamp(index + IndexTable[static_cast<std::size_t>(code)], 0, static_cast<int>(StepTable.size()) - 1);
        return predictor;
    }

    int Encode(int sample) {
        int step = StepTable[static_cast<std::size_t>(index)];
        int difference = sample - predictor, code = 0;
        if (difference < 0) {
            code = 8;
            difference = -difference;
        }
        for (int bit = 4; bit > 0; bit >>= 1, step >>= 1) {
            if (difference < step) continue;
            code |= bit;
            difference -= step;
        }
        Decode(code);
        return code;
    }
};

std::size_t PayloadBytes(std::size_t samples) { return TakeCodec::HeaderBytes + (samples + 1) / 2; }

}  // namespace

ByteList TakeCodec::Encode(const AudioSamplesRef& samples) {
    if (!samples || samples->IsEmpty()) return {};
    BinaryWriter header;
    header.Int32(Magic);
    header.Int32(samples->SampleRate());
    header.Int32(samples->Length());
    ByteList payload = header.Take();
    payload.resize(PayloadBytes(samples->Data().size()));
    AdpcmStream stream;
    for (std::size_t i = 0; i < samples->Data().size(); ++i) {
        int code = stream.Encode(WavCodec::ToPcm16(samples->Data()[i]));
        payload[HeaderBytes + i / 2] |= static_cast<std::uint8_t>(i % 2 ? code << 4 : code);
    }
    return payload;
}

AudioSamplesRef TakeCodec::Decode(std::span<const std::uint8_t> payload) {
    if (!Looks(payload)) return {};
    BinaryReader header(payload);
    header.Int32();  // the magic
    int rate = header.Int32(), count = header.Int32();
    if (rate <= 0 || count < 0 || payload.size() < PayloadBytes(static_cast<std::size_t>(count))) return {};
    std::vector<float> samples(static_cast<std::size_t>(count));
    AdpcmStream stream;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        int pair = payload[HeaderBytes + i / 2];
        samples[i] = static_cast<float>(stream.Decode(i % 2 ? pair >> 4 : pair & 15)) / 32768;
    }
    return AudioSamples::Make(std::move(samples), rate);
}

double TakeCodec::Seconds(std::span<const std::uint8_t> payload) {
    if (!Looks(payload)) return 0;
    BinaryReader header(payload);
    header.Int32();  // the magic
    const double rate = header.Int32(), count = header.Int32();
    return rate > 0 && count > 0 ? count / rate : 0;
}

bool TakeCodec::Looks(std::span<const std::uint8_t> payload) {
    return payload.size() >= HeaderBytes && BinaryReader(payload).Int32() == Magic;
}

ByteList TakeCodec::RoundTrip(ByteList wav) {
    AudioSamplesRef heard = Decode(Encode(WavCodec::Decode(wav)));
    return heard ? WavCodec::Encode(heard) : wav;
}

}  // namespace tovrik
