#include "engine/base/Numbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <system_error>

#include "engine/base/Text.h"

namespace tovrik {

namespace {

template <class Integer> Integer Saturated(double value) {
    if (std::isnan(value)) return 0;
    // The largest integer itself may not be a double; the power of two above it is.
    constexpr double end = -static_cast<double>(std::numeric_limits<Integer>::min());
    if (value >= end) return std::numeric_limits<Integer>::max();
    if (value <= -end) return std::numeric_limits<Integer>::min();
    return static_cast<Integer>(value);
}

template <class Number> std::optional<Number> Parse(std::string_view text) {
    text = Trim(text);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    Number number{};
    const char *start = text.data(), *end = start + text.size();
    const auto [stop, error] = std::from_chars(start, end, number);
    if (error != std::errc() || stop != end) return std::nullopt;
    return number;
}

}  // namespace

// The rounding mode is never changed, and half to even is the default.
double RoundHalfEven(double value) { return std::nearbyint(value); }
float RoundHalfEven(float value) { return std::nearbyint(value); }
int RoundToInt(double value) { return ToInt32(RoundHalfEven(value)); }
int RoundToInt(float value) { return ToInt32(RoundHalfEven(value)); }

int WrapIndex(int index, int count) { return count <= 0 ? 0 : (index % count + count) % count; }

bool AreClose(float a, float b) { return std::abs(a - b) <= 1e-6f * std::max(std::abs(a), std::abs(b)); }

std::int32_t ToInt32(double value) { return Saturated<std::int32_t>(value); }
std::int64_t ToInt64(double value) { return Saturated<std::int64_t>(value); }

std::optional<std::int32_t> ParseInt32(std::string_view text) { return Parse<std::int32_t>(text); }
std::optional<std::int64_t> ParseInt64(std::string_view text) { return Parse<std::int64_t>(text); }
std::optional<std::uint64_t> ParseUInt64(std::string_view text) { return Parse<std::uint64_t>(text); }
std::optional<float> ParseFloat(std::string_view text) {
    const std::optional<float> number = Parse<float>(text);
    return number && std::isfinite(*number) ? number : std::nullopt;
}

}  // namespace tovrik
