#include "audio/WavCodec.h"

#include <bit>
#include <cstring>
#include <optional>
#include <string_view>

#include "audio/AudioSampleUtils.h"
#include "engine/base/Binary.h"

namespace tovrik {

namespace {

constexpr int PcmFormat = 1, FloatFormat = 3, ExtensibleFormat = 0xFFFE, BitsPerSample = 16;
constexpr std::size_t FormatBytes = 16;            // of a format chunk that are read
constexpr std::size_t ExtensibleFormatBytes = 26;  // up to the code inside the sub-format's identifier

static_assert(std::endian::native == std::endian::little, "samples are copied as the machine holds them");

template <class T> T Read(const std::uint8_t* at) {
    T value;
    std::memcpy(&value, at, sizeof value);
    return value;
}

bool IsNamed(std::span<const std::uint8_t> bytes, std::size_t offset, std::string_view name) {
    return std::memcmp(bytes.data() + offset, name.data(), name.size()) == 0;
}

template <std::size_t BytesPerSample, class F>
std::vector<float> Convert(std::span<const std::uint8_t> bytes, F convert) {
    std::vector<float> samples(bytes.size() / BytesPerSample);
    for (std::size_t i = 0; i < samples.size(); ++i) samples[i] = convert(bytes.data() + i * BytesPerSample);
    return samples;
}

std::optional<std::vector<float>> ReadSamples(std::span<const std::uint8_t> bytes, int format, int bits) {
    if (format == PcmFormat && bits == 8)
        return Convert<1>(bytes, [](const std::uint8_t* at) { return static_cast<float>(*at - 128) / 128; });
    if (format == PcmFormat && bits == 16)
        return Convert<2>(bytes,
                          [](const std::uint8_t* at) { return static_cast<float>(Read<std::int16_t>(at)) / 32768; });
    if (format == PcmFormat && bits == 24)
        return Convert<3>(bytes, [](const std::uint8_t* at) {
            std::uint32_t value = at[0] | at[1] << 8 | at[2] << 16;
            return static_cast<float>(static_cast<std::int32_t>(value << 8) >> 8) / 8388608;
        });
    if (format == PcmFormat && bits == 32)
        return Convert<4>(
            bytes, [](const std::uint8_t* at) { return static_cast<float>(Read<std::int32_t>(at)) / 2147483648.0f; });
    if (format == FloatFormat && bits == 32)
        return Convert<4>(bytes, [](const std::uint8_t* at) { return AcceptSample(Read<float>(at)); });
    return std::nullopt;
}

}  // namespace

ByteList WavCodec::Encode(const AudioSamplesRef& samples) {
    if (!samples || samples->IsEmpty()) return {};
    auto dataBytes = static_cast<std::int32_t>(samples->Data().size() * 2);
    auto letters = [](std::string_view text) {
        return std::span(reinterpret_cast<const std::uint8_t*>(text.data()), text.size());
    };
    BinaryWriter header;
    header.Bytes(letters("RIFF"));
    header.Int32(dataBytes + static_cast<std::int32_t>(HeaderSize) - 8);
    header.Bytes(letters("WAVEfmt "));
    header.Int32(FormatBytes);
    header.Int16(PcmFormat);
    header.Int16(1);  // channel
    header.Int32(samples->SampleRate());
    header.Int32(static_cast<std::int32_t>(static_cast<std::uint32_t>(samples->SampleRate()) * 2));  // bytes a second
    header.Int16(2);                                                                                 // bytes a frame
    header.Int16(BitsPerSample);
    header.Bytes(letters("data"));
    header.Int32(dataBytes);

    ByteList wav = header.Take();
    wav.resize(HeaderSize + samples->Data().size() * 2);
    std::uint8_t* out = wav.data() + HeaderSize;
    for (float sample : samples->Data()) {
        std::int16_t value = ToPcm16(sample);
        std::memcpy(out, &value, sizeof value);
        out += sizeof value;
    }
    return wav;
}

AudioSamplesRef WavCodec::Decode(std::span<const std::uint8_t> wav, int mostSeconds) {
    if (wav.size() < 20 || !IsNamed(wav, 0, "RIFF") || !IsNamed(wav, 8, "WAVE")) return {};

    std::optional<std::size_t> format;
    std::optional<std::span<const std::uint8_t>> data;
    for (std::size_t at = 12; at + 8 <= wav.size() && !(format && data);) {
        auto size = Read<std::int32_t>(&wav[at + 4]);
        const bool isEndless = size == -1 && IsNamed(wav, at, "data");  // written before the length was known
        if (size < 0 && !isEndless) break;
        std::size_t body = at + 8, length = isEndless ? wav.size() - body : static_cast<std::size_t>(size);
        if (IsNamed(wav, at, "fmt ")) format = body;
        if (IsNamed(wav, at, "data")) data = wav.subspan(body, std::min(length, wav.size() - body));
        at = body + length + length % 2;  // chunks begin at even places
    }
    if (!format || wav.size() - *format < FormatBytes || !data || data->empty()) return {};

    int code = Read<std::uint16_t>(&wav[*format]);
    int channels = Read<std::int16_t>(&wav[*format + 2]);
    int rate = Read<std::int32_t>(&wav[*format + 4]);
    int bits = Read<std::int16_t>(&wav[*format + 14]);
    if (code == ExtensibleFormat && wav.size() - *format >= ExtensibleFormatBytes)
        code = Read<std::uint16_t>(&wav[*format + 24]);
    if (channels < 1 || rate < 1) return {};
    const std::uint64_t most = std::uint64_t(mostSeconds) * std::uint64_t(rate) * std::uint64_t(channels * (bits / 8));
    if (mostSeconds > 0 && bits >= 8 && data->size() > most) data = data->first(std::size_t(most));
    std::optional<std::vector<float>> samples = ReadSamples(*data, code, bits);
    if (!samples) return {};
    return AudioSamples::Make(AudioSampleUtils::ToMono(std::move(*samples), channels), rate);
}

}  // namespace tovrik
