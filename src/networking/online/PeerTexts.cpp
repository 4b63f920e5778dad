#include "networking/online/PeerTexts.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "gameplay/DevPlayerNames.h"
#include "networking/online/ProvisionalId.h"

namespace tovrik {

bool PeerTexts::IsSaneText(std::string_view text) {
    return !IsBlank(text) && Utf16Length(text) <= LongestText && std::ranges::none_of(ToLetters(text), IsControl);
}

bool PeerTexts::IsStableId(std::string_view id) {
    return IsSaneText(id) && !id.starts_with(ProvisionalIdPrefix) && !DevPlayerNames::IsSimulated(id);
}

std::string PeerTexts::TokenText(std::string token) {
    if (token.size() > LongestToken) return {};
    token = ValidUtf8(std::move(token));
    return IsSaneText(token) ? token : std::string();
}

}  // namespace tovrik
