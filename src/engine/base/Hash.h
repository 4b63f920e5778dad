// Hashes that files and peers rely on: the same on every platform and in every build.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace tovrik {

std::uint32_t Fnv1a(std::string_view text);  // 32 bits, over the UTF-16 units of the text, low 16 bits each
std::string Sha1Hex(std::span<const std::uint8_t> bytes);  // 40 lower-case digits
std::string Sha1Hex(std::string_view bytes);

}  // namespace tovrik
