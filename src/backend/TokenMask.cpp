#include "backend/TokenMask.h"

#include <algorithm>

#include "backend/MobileAccount.h"
#include "engine/base/Text.h"

namespace tovrik {

std::string MaskToken(std::string_view text) {
    constexpr std::string_view word = "token", mask = "***";
    std::string masked(text);
    if (const std::string token = MobileAccount::Token(); !token.empty()) {
        masked = ReplaceAll(std::move(masked), token, mask);
    }
    const auto toLower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; };
    const auto found = std::ranges::search(masked, word, {}, toLower);
    if (!found.empty() && found.end() != masked.end()) {
        masked.erase(found.end(), masked.end());
        masked += mask;
    }
    return masked;
}

}  // namespace tovrik
