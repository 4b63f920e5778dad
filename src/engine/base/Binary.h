// Little-endian records: integers, floats, and texts as LEB128 length and UTF-8. The reader never leaves its bytes.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tovrik {

class BinaryWriter {
public:
    void Byte(std::uint8_t v) { bytes.push_back(v); }
    void Bool(bool v) { Byte(v ? 1 : 0); }
    void Int16(std::int16_t v);
    void Int32(std::int32_t v);
    void Int64(std::int64_t v);
    void Float(float v);
    void Text(std::string_view v);
    void Bytes(std::span<const std::uint8_t> v);  // without a length

    std::vector<std::uint8_t> Take() { return std::move(bytes); }

private:
    std::vector<std::uint8_t> bytes;
};

// After a read past the end, or of a broken length, HasFailed stays true and every read gives 0 or nothing.
class BinaryReader {
public:
    explicit BinaryReader(std::span<const std::uint8_t> bytes) : rest(bytes) {}
    std::uint8_t Byte();
    bool Bool() { return Byte() != 0; }
    std::int16_t Int16();
    std::int32_t Int32();
    std::int64_t Int64();
    float Float();
    std::string Text();                                      // broken letters become U+FFFD
    std::span<const std::uint8_t> Bytes(std::size_t count);  // borrowed from what is read

    std::size_t Left() const { return rest.size(); }
    bool HasFailed() const { return failed; }

private:
    void Fail();
    std::span<const std::uint8_t> rest;
    bool failed = false;
};

}  // namespace tovrik
