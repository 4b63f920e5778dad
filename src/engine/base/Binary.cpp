/*
 * Writes and reads values byte by byte, lowest byte first, so the format doesn't depend on the
 * machine's own byte order. Signed numbers and floats travel as the unsigned integer with the same
 * bits. Reads all go through BinaryReader::Bytes, the one place that checks the end.
 */
#include "engine/base/Binary.h"

#include <bit>
#include <concepts>

#include "engine/base/Text.h"

namespace tovrik {

namespace {

template <std::unsigned_integral T> void Append(std::vector<std::uint8_t>& bytes, T value) {
    for (std::size_t i = 0; i < sizeof(T); ++i) bytes.push_back(static_cast<std::uint8_t>(value >> 8 * i));
}

template <std::unsigned_integral T> T Assemble(std::span<const std::uint8_t> bytes) {
    T value = 0;
    // Each byte is widened to T before the shift; as an int it couldn't be moved by 32 bits or
    // more.
    for (std::size_t i = 0; i < bytes.size(); ++i) value = static_cast<T>(value | static_cast<T>(bytes[i]) << 8 * i);
    return value;
}

}  // namespace

void BinaryWriter::Int16(std::int16_t v) { Append(bytes, static_cast<std::uint16_t>(v)); }
void BinaryWriter::Int32(std::int32_t v) { Append(bytes, static_cast<std::uint32_t>(v)); }
void BinaryWriter::Int64(std::int64_t v) { Append(bytes, static_cast<std::uint64_t>(v)); }
void BinaryWriter::Float(float v) { Append(bytes, std::bit_cast<std::uint32_t>(v)); }

void BinaryWriter::Text(std::string_view v) {
    std::size_t length = v.size();
    // Seven bits a byte, the top bit meaning that more follow: 300 becomes AC 02.
    for (; length >= 0x80; length >>= 7) Byte(static_cast<std::uint8_t>(length | 0x80));
    Byte(static_cast<std::uint8_t>(length));
    bytes.insert(bytes.end(), v.begin(), v.end());
}

void BinaryWriter::Bytes(std::span<const std::uint8_t> v) { bytes.insert(bytes.end(), v.begin(), v.end()); }

void BinaryReader::Fail() {
    failed = true;
    // Dropping the rest makes Left() 0, so loops that run while bytes are left come to an end.
    rest = {};
}

std::span<const std::uint8_t> BinaryReader::Bytes(std::size_t count) {
    if (count > rest.size()) Fail();
    if (failed) return {};
    const auto taken = rest.first(count);
    rest = rest.subspan(count);
    return taken;
}

// After a failure Bytes gives an empty span, which Assemble turns into 0.
std::uint8_t BinaryReader::Byte() { return Assemble<std::uint8_t>(Bytes(1)); }
std::int16_t BinaryReader::Int16() { return static_cast<std::int16_t>(Assemble<std::uint16_t>(Bytes(2))); }
std::int32_t BinaryReader::Int32() { return static_cast<std::int32_t>(Assemble<std::uint32_t>(Bytes(4))); }
std::int64_t BinaryReader::Int64() { return static_cast<std::int64_t>(Assemble<std::uint64_t>(Bytes(8))); }
float BinaryReader::Float() { return std::bit_cast<float>(Assemble<std::uint32_t>(Bytes(4))); }

std::string BinaryReader::Text() {
    std::uint64_t length = 0;
    for (int shift = 0; shift < 35; shift += 7) {  // lengths have 32 bits: five bytes at most
        const std::uint8_t part = Byte();
        // AC 02 gives 44, then 2 << 7 = 256 more: 300.
        length |= std::uint64_t(part & 0x7F) << shift;
        if (part < 0x80) {
            // The length is checked against what is left before any text is allocated, so a huge
            // one merely fails.
            const auto text = Bytes(length);
            return ValidUtf8(std::string(text.begin(), text.end()));
        }
    }
    Fail();
    return {};
}

}  // namespace tovrik
