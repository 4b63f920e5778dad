// Numbers as the rules of the game count them: half to even, conversions that saturate, and reading from text.
#pragma once
#include <cstdint>
#include <optional>
#include <string_view>

namespace tovrik {

double RoundHalfEven(double value);
float RoundHalfEven(float value);
int RoundToInt(double value);  // half to even, then as ToInt32
int RoundToInt(float value);

// Toward zero; outside the range the nearest end, and 0 for NaN.
std::int32_t ToInt32(double value);
std::int64_t ToInt64(double value);

int WrapIndex(int index, int count);  // into 0 to count - 1, round and round, from below too; 0 when there is nothing

// Equal but for rounding: within a millionth of the larger one.
bool AreClose(float a, float b);

// The whole text must be one number; white space around it is allowed. A decimal point, never a comma.
std::optional<std::int32_t> ParseInt32(std::string_view text);
std::optional<std::int64_t> ParseInt64(std::string_view text);
std::optional<std::uint64_t> ParseUInt64(std::string_view text);
std::optional<float> ParseFloat(std::string_view text);  // finite values only

}  // namespace tovrik
