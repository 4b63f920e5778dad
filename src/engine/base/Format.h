// Format("{0} joue {1:0.0} s", name, seconds): numbered holes, and numbers as English writes them unless other rules
// are given.
#pragma once
#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/base/DateTime.h"

namespace tovrik {

class FormatValue {
public:
    FormatValue(bool v) : kind(Kind::Boolean), integer(v) {}
    template <std::signed_integral T> FormatValue(T v) : kind(Kind::Signed), integer(v), bytes(sizeof(T)) {}
    template <std::unsigned_integral T>
        requires(!std::same_as<T, bool>)
    FormatValue(T v) : kind(Kind::Unsigned), integer(static_cast<std::int64_t>(v)), bytes(sizeof(T)) {}
    FormatValue(float v) : kind(Kind::Single), real(v) {}
    FormatValue(double v) : kind(Kind::Double), real(v) {}
    FormatValue(std::string_view v) : kind(Kind::Text), text(v) {}
    FormatValue(const std::string& v) : kind(Kind::Text), text(v) {}
    FormatValue(const char* v) : kind(Kind::Text), text(v) {}
    FormatValue(DateTime v) : kind(Kind::Time), integer(v.ticks) {}
    template <class T> FormatValue(const T*) = delete;

    enum class Kind : std::uint8_t { Boolean, Signed, Unsigned, Single, Double, Text, Time };
    Kind kind;
    std::int64_t integer = 0;
    double real = 0;
    std::string_view text;
    std::uint8_t bytes = 8;
};

// How a language writes numbers, and the form that a word takes beside each.
struct NumberRules {
    std::string_view point = ".", group = ",";
    int (*form)(std::uint64_t count) = [](std::uint64_t count) { return count == 1 ? 0 : 1; };
};

// Patterns of holes: {0}, {1:00}, {0:0.0}, {0:0.##}, {0:N0}, {0:F2}, {0:x8}, {0:HH:mm:ss}; {{ and }} for braces.
// {0:# day|# days} holds the forms that a number asks for, the first one for form 0; # is the number itself.
// False when the pattern is broken or names a value that isn't there; `out` then holds the unfilled pattern.
bool TryFormat(std::string& out, std::string_view pattern, std::span<const FormatValue> values,
               const NumberRules& rules = {});

// As above; a misfit is logged as a warning and gives the unfilled pattern back.
std::string FormatValues(std::string_view pattern, std::span<const FormatValue> values);

// A pattern written in the source: that its holes and the values fit is checked while compiling.
template <class... Values> class FormatPattern {
public:
    template <std::convertible_to<std::string_view> Text> consteval FormatPattern(const Text& pattern) : text(pattern) {
        bool isUsed[sizeof...(Values) + 1] = {};
        for (std::size_t i = 0; i < text.size(); ++i) {
            const bool isDoubled = i + 1 < text.size() && text[i + 1] == text[i];
            if (text[i] == '}' && !isDoubled) throw "a lonely }";
            if (text[i] != '{' && text[i] != '}') continue;
            if (isDoubled) {
                ++i;
                continue;
            }
            std::size_t hole = 0, digits = 0;
            for (++i; i < text.size() && text[i] >= '0' && text[i] <= '9'; ++i, ++digits)
                hole = hole * 10 + static_cast<std::size_t>(text[i] - '0');
            if (digits == 0) throw "a hole without a number";
            if (hole >= sizeof...(Values)) throw "a hole without a value";
            isUsed[hole] = true;
            while (i < text.size() && text[i] != '}') ++i;
            if (i == text.size()) throw "a hole without its }";
        }
        for (std::size_t i = 0; i < sizeof...(Values); ++i)
            if (!isUsed[i]) throw "a value without a hole";
    }
    std::string_view text;
};

// Patterns from elsewhere, such as texts in the player's language, go through FormatValues or Localized.
template <class... Values>
std::string Format(FormatPattern<std::type_identity_t<Values>...> pattern, const Values&... values) {
    if constexpr (sizeof...(Values) == 0) {
        return FormatValues(pattern.text, {});
    } else {
        const FormatValue list[] = {FormatValue(values)...};
        return FormatValues(pattern.text, list);
    }
}

// One value as a hole without a format writes it.
std::string ToText(const FormatValue& value);

}  // namespace tovrik
