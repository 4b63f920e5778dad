#include "engine/base/Hash.h"

#include <openssl/evp.h>

#include "engine/base/Text.h"

namespace tovrik {

std::uint32_t Fnv1a(std::string_view text) {
    std::uint32_t hash = 2'166'136'261u;
    for (char16_t unit : ToUtf16(text)) hash = (hash ^ unit) * 16'777'619u;
    return hash;
}

std::string Sha1Hex(std::span<const std::uint8_t> bytes) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int length = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, &length, EVP_sha1(), nullptr)) return {};
    std::string hex;
    hex.reserve(std::size_t(length) * 2);
    for (unsigned int i = 0; i < length; ++i) {
        constexpr char digits[] = "0123456789abcdef";
        hex += digits[digest[i] >> 4];
        hex += digits[digest[i] & 15];
    }
    return hex;
}

std::string Sha1Hex(std::string_view bytes) {
    return Sha1Hex(std::span(reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()));
}

}  // namespace tovrik
