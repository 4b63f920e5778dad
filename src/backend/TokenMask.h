// Answers of the backend may hold an account's token, and what can't be read is shown in the log.
#pragma once
#include <string>
#include <string_view>

namespace tovrik {

// The text without the stored account's token, and without anything after the word "token": a new one may follow, cut
// short or in any notation.
std::string MaskToken(std::string_view text);

}  // namespace tovrik
