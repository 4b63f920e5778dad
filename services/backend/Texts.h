// What the stand-in does to texts: making outside ones harmless, and making secrets.
#pragma once
#include <chrono>
#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace tovrik::standin {

// Valid UTF-8 in one line without control characters, trimmed, at most `maxLength` code points.
std::string CleanText(std::string_view text, std::size_t maxLength);

// Two texts that a player would call the same name have one key.
std::string NameKey(std::string_view name);

// 3 to 15 UTF-16 units of letters, numbers, spaces and underscores: what the name panel of the game lets through.
bool IsHandle(std::string_view handle);

bool IsPackId(std::string_view id);  // digits only, as the ids of published packs are

std::vector<std::string> Split(std::string_view text, char separator);  // without the empty parts

std::string WriteDay(std::chrono::year_month_day day);  // YYYY-MM-DD

std::string EscapeHtml(std::string_view text);

std::string RandomHex(std::size_t bytes);  // from the system's source for secrets
std::string RandomDigits(std::size_t count);
std::string RandomCode(std::size_t letters);      // for people to type: capitals and digits that don't look alike
std::string HashSecret(std::string_view secret);  // how tokens, device keys and codes are kept

}  // namespace tovrik::standin
