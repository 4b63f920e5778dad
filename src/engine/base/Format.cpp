/*
 * Fills the holes of patterns such as "{0:N2} of {1}" with values. AppendAll walks the pattern and
 * hands each hole to AppendHole, which chooses between plural forms, a standard letter, a picture
 * and the plain text of the value. Except for hexadecimal, numbers become a Decimal, are rounded
 * there on their digits and are laid out with English marks; UseMarks then exchanges the marks in
 * the piece just written. All of it appends to one string, and a hole that does not fit sends
 * false up to TryFormat, which gives the pattern back as it was.
 */
#include "engine/base/Format.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Numbers.h"

namespace tovrik {

namespace {

// The largest number after a format letter, whichever letter it is: F99 is taken, F100 makes the
// hole fail.
constexpr int MostDecimals = 99;

// A number as decimal digits: 0.digits times ten to the power of `point`. Zero has no digits.
struct Decimal {
    // Room for the 20 digits of the largest 64-bit integer and the 17 that a double needs at most.
    char digits[24] = {};
    int count = 0;
    // May lie outside the digits: 1500 is "15" with point 4, and 0.05 is "5" with point -1. For
    // zero it means nothing, so look at `count` first.
    int point = 0;
    bool isNegative = false;

    // Places on either side of the digits read as zero, which supplies the last two of 1500 and
    // the first ones of 0.05.
    char At(int place) const { return place >= 0 && place < count ? digits[place] : '0'; }
    void DropZeros() {
        while (count > 0 && digits[count - 1] == '0') --count;
    }

    // `places` counts the digits to keep, from the first one on; below zero nothing is left. 9.96
    // to one decimal keeps two of "996", and the carry makes it "1" with point 2, which is 10.
    void RoundTo(int places) {  // half away from zero
        if (places >= count) return;
        const bool isUp = places >= 0 && digits[places] >= '5';
        count = std::max(places, 0);
        // A nine that takes the carry becomes a zero, and zeros at the end are not stored.
        if (isUp) {
            while (count > 0 && digits[count - 1] == '9') --count;
            if (count > 0) {
                ++digits[count - 1];
            } else {
                // All digits were nines or none were kept, so the carry opens a new place in
                // front: 0.6 without decimals becomes 1.
                digits[count++] = '1';
                ++point;
            }
        }
        DropZeros();
    }
};

std::uint64_t Bits(const FormatValue& value) {  // of the value's own type
    const auto bits = static_cast<std::uint64_t>(value.integer);
    // A negative value is widened with ones, so -1 of a one-byte type is cut to ff. Eight bytes go
    // apart, because a shift by 64 is undefined.
    return value.bytes == 8 ? bits : bits & ((std::uint64_t(1) << 8 * value.bytes) - 1);
}

Decimal FromInteger(const FormatValue& value) {
    Decimal decimal;
    decimal.isNegative = value.kind == FormatValue::Kind::Signed && value.integer < 0;
    const auto bits = static_cast<std::uint64_t>(value.integer);
    // Negated as unsigned, so that the lowest 64-bit value does not overflow. The sign is kept
    // apart from the digits.
    const char* end = std::to_chars(decimal.digits, std::end(decimal.digits), decimal.isNegative ? 0 - bits : bits).ptr;
    // Must come before the zeros are dropped: 1500 has point 4 from its four digits, then keeps
    // two.
    decimal.point = decimal.count = static_cast<int>(end - decimal.digits);
    decimal.DropZeros();
    return decimal;
}

// The shortest digits that read back as the same value of its type; finite values only.
template <class Real> Decimal FromReal(Real value) {
    char text[32];
    // 12.5 is written as "1.25e+01", which gives the digits 125 and the power 1.
    const char* end = std::to_chars(text, std::end(text), value, std::chars_format::scientific).ptr;
    Decimal decimal;
    decimal.isNegative = text[0] == '-';
    const char* exponent = std::find(text, const_cast<char*>(end), 'e');
    for (const char* c = text; c != exponent; ++c)
        if (*c >= '0' && *c <= '9') decimal.digits[decimal.count++] = *c;
    // from_chars takes a minus but no plus.
    const char* power = exponent + (exponent[1] == '+' ? 2 : 1);
    std::from_chars(power, end, decimal.point);
    // The written form has one digit before its point, Decimal has none: 12.5 ends with point 2.
    ++decimal.point;
    decimal.DropZeros();
    return decimal;
}

bool IsInteger(const FormatValue& v) {
    return v.kind == FormatValue::Kind::Signed || v.kind == FormatValue::Kind::Unsigned;
}
bool IsReal(const FormatValue& v) { return v.kind == FormatValue::Kind::Single || v.kind == FormatValue::Kind::Double; }

// How many digits a type is good for: those behind are noise and must not decide a rounding.
int GoodDigits(const FormatValue& v) { return v.kind == FormatValue::Kind::Single ? 7 : 15; }

Decimal ToDecimal(const FormatValue& value) {
    if (IsInteger(value)) return FromInteger(value);
    // Back to float first, or a Single of 0.1 would show the digits of its wider copy,
    // 0.10000000149.
    return value.kind == FormatValue::Kind::Single ? FromReal(static_cast<float>(value.real)) : FromReal(value.real);
}

void AppendNotFinite(std::string& out, double value) {
    out += std::isnan(value) ? "NaN" : value < 0 ? "-Infinity" : "Infinity";
}

// Missing whole digits are filled with zeros up to leastWhole. The defaults give a whole number
// without grouping.
struct NumberStyle {
    int leastWhole = 1, leastDecimals = 0, mostDecimals = 0;
    bool isGrouped = false;
};

void AppendDecimal(std::string& out, Decimal decimal, const NumberStyle& style) {
    // Turns decimals into a count of digits: 12.345 with two decimals has point 2, so four digits
    // stay and it becomes 12.35.
    decimal.RoundTo(decimal.point + style.mostDecimals);
    if (decimal.isNegative && decimal.count > 0) out += '-';  // what rounds to zero has no sign
    const int whole = decimal.count > 0 ? std::max(decimal.point, 0) : 0;
    // `left` is the number of whole places still to write. For 42 with five of them, the first
    // three lie before the digits and read as zero: 00042.
    for (int left = std::max(whole, style.leastWhole); left > 0; --left) {
        out += decimal.At(decimal.point - left);
        // A comma follows when a multiple of three places remains: in 1234567 after the 1 and
        // after the 4.
        if (style.isGrouped && left > 1 && left % 3 == 1) out += ',';
    }
    // 1500 gives a negative count here, which is raised to leastDecimals.
    const int decimals = std::clamp(decimal.count - decimal.point, style.leastDecimals, style.mostDecimals);
    if (decimals > 0) out += '.';
    for (int i = 0; i < decimals; ++i) out += decimal.count > 0 ? decimal.At(decimal.point + i) : '0';
}

void AppendNumber(std::string& out, const FormatValue& value, const NumberStyle& style) {
    if (IsReal(value) && !std::isfinite(value.real)) return AppendNotFinite(out, value.real);
    Decimal decimal = ToDecimal(value);
    // 0.49999999999999994 first becomes 0.5, so that it rounds to 1 without decimals. The point is
    // the lower bound, so that no whole digits are lost: a number with 17 of them keeps all.
    if (IsReal(value)) decimal.RoundTo(std::max(GoodDigits(value), decimal.point));
    AppendDecimal(out, decimal, style);
}

void AppendPlainReal(std::string& out, const FormatValue& value) {
    if (!std::isfinite(value.real)) return AppendNotFinite(out, value.real);
    const Decimal decimal = ToDecimal(value);
    // 0.0001 has point -3 and stays plain, while 0.00001 becomes 1E-05. A Double of 1 with 15
    // zeros has point 16, above the 15 good digits, and becomes 1E+15.
    const bool isScientific = decimal.point > std::max(decimal.count, GoodDigits(value)) || decimal.point < -3;
    if (!isScientific || decimal.count == 0)
        return AppendDecimal(out, decimal, {.mostDecimals = std::max(0, decimal.count - decimal.point)});
    if (decimal.isNegative) out += '-';
    out += decimal.digits[0];
    if (decimal.count > 1) out.append(".").append(decimal.digits + 1, std::size_t(decimal.count) - 1);
    // One digit moves before the point, so the power is one less.
    const int exponent = decimal.point - 1;
    out += exponent < 0 ? "E-" : "E+";
    AppendNumber(out, std::abs(exponent), {.leastWhole = 2});
}

void AppendHexadecimal(std::string& out, const FormatValue& value, int least, bool isUpper) {
    char digits[16];
    const char* end = std::to_chars(digits, std::end(digits), Bits(value), 16).ptr;
    // 255 with X4 becomes 00FF. Without a number `least` is -1, which adds nothing.
    out.append(std::size_t(std::max<std::ptrdiff_t>(0, least - (end - digits))), '0');
    for (const char* c = digits; c != end; ++c) out += isUpper && *c >= 'a' ? static_cast<char>(*c - 'a' + 'A') : *c;
}

// A letter and how many digits, such as N0, F2, D3 or x8.
bool AppendStandard(std::string& out, const FormatValue& value, std::string_view format) {
    // Stays -1 when no number is given: F and N then show two decimals, D at least one digit and X
    // as many as it needs.
    int digits = -1;
    if (format.size() > 1) {
        const char* end = format.data() + format.size();
        // The number must fill the rest of the format, so "F2x" fails. One too large for an int
        // leaves `digits` at -1 and fails as well.
        if (std::from_chars(format.data() + 1, end, digits).ptr != end || digits < 0 || digits > MostDecimals)
            return false;
    }
    const int decimals = digits < 0 ? 2 : digits;
    switch (format.front()) {
        case 'F':
        case 'f': AppendNumber(out, value, {.leastDecimals = decimals, .mostDecimals = decimals}); return true;
        case 'N':
        case 'n':
            AppendNumber(out, value, {.leastDecimals = decimals, .mostDecimals = decimals, .isGrouped = true});
            return true;
        case 'D':
        case 'd':
            // Refused for a real number, which makes the whole pattern fail instead of dropping
            // its decimals.
            if (!IsInteger(value)) return false;
            AppendNumber(out, value, {.leastWhole = std::max(digits, 1)});
            return true;
        case 'X':
        case 'x':
            if (!IsInteger(value)) return false;
            AppendHexadecimal(out, value, digits, format.front() == 'X');
            return true;
        default: return false;
    }
}

// A picture of the number: 0 is a digit always shown, # one shown if needed, and a comma between them groups.
bool AppendPicture(std::string& out, const FormatValue& value, std::string_view format) {
    // Without a point the whole format is the part before it, and the decimals are empty.
    const std::size_t point = std::min(format.find('.'), format.size());
    const std::string_view whole = format.substr(0, point),
                           decimals = format.substr(std::min(point + 1, format.size()));
    if (whole.find_first_not_of("0#,") != std::string_view::npos) return false;
    if (decimals.find_first_not_of("0#") != std::string_view::npos) return false;
    NumberStyle style;
    // Digits are required from the first 0 on, commas aside: "#,##0" asks for one and "0,000" for
    // four.
    const std::string_view shown = whole.substr(std::min(whole.find('0'), whole.size()));
    style.leastWhole = static_cast<int>(std::ranges::count_if(shown, [](char c) { return c != ','; }));
    // Required up to the last 0: "0.0#" has one required decimal and at most two. With no 0 there,
    // npos + 1 gives 0.
    style.leastDecimals = static_cast<int>(decimals.rfind('0') + 1);
    style.mostDecimals = static_cast<int>(decimals.size());
    style.isGrouped = whole.find(',') != std::string_view::npos;
    AppendNumber(out, value, style);
    return true;
}

// Runs of y M d H m s are parts of the moment; all else stands for itself.
void AppendTime(std::string& out, DateTime moment, std::string_view format) {
    const DateTime::Parts parts = moment.ToParts();
    while (!format.empty()) {
        const char letter = format.front();
        // The length of the run is also the least number of digits: "M" gives 3 for March and "MM"
        // gives 03.
        const std::size_t run = std::min(format.find_first_not_of(letter), format.size());
        int part = -1;
        switch (letter) {
            // 2005 is 05 with "yy" and 2005 with "yyyy".
            case 'y': part = run > 2 ? parts.year : parts.year % 100; break;
            case 'M': part = parts.month; break;
            case 'd': part = parts.day; break;
            case 'H': part = parts.hour; break;
            case 'm': part = parts.minute; break;
            case 's': part = parts.second; break;
            default: break;
        }
        // A letter that is no part of the moment left -1, and its run is copied as it stands.
        if (part < 0)
            out += format.substr(0, run);
        else
            AppendNumber(out, part, {.leastWhole = static_cast<int>(run)});
        format.remove_prefix(run);
    }
}

// Serves both holes without a format and ToText. Numbers have English marks here; AppendHole
// exchanges them, while ToText leaves them.
void AppendPlain(std::string& out, const FormatValue& value) {
    switch (value.kind) {
        case FormatValue::Kind::Boolean: out += value.integer ? "True" : "False"; break;
        case FormatValue::Kind::Signed:
        case FormatValue::Kind::Unsigned: AppendNumber(out, value, {}); break;
        case FormatValue::Kind::Single:
        case FormatValue::Kind::Double: AppendPlainReal(out, value); break;
        case FormatValue::Kind::Text: out += value.text; break;
        case FormatValue::Kind::Time: AppendTime(out, {value.integer}, "yyyy-MM-dd HH:mm:ss"); break;
    }
}

bool AppendFormatted(std::string& out, const FormatValue& value, std::string_view format) {
    // A format on a truth value or a text is ignored, not refused.
    if (format.empty() || value.kind == FormatValue::Kind::Boolean || value.kind == FormatValue::Kind::Text) {
        AppendPlain(out, value);
        return true;
    }
    if (value.kind == FormatValue::Kind::Time) {
        AppendTime(out, {value.integer}, format);
        return true;
    }
    // A picture is known by its first character. Anything else must be a letter that
    // AppendStandard knows.
    const char first = format.front();
    return first == '0' || first == '#' || first == '.' ? AppendPicture(out, value, format)
                                                        : AppendStandard(out, value, format);
}

// Puts the language's marks where the number that begins at `start` has English ones.
void UseMarks(std::string& out, std::size_t start, const NumberRules& rules) {
    // Nothing to exchange, so the search is spared.
    if (rules.point == "." && rules.group == ",") return;
    while ((start = out.find_first_of(".,", start)) != std::string::npos) {
        const std::string_view mark = out[start] == '.' ? rules.point : rules.group;
        out.replace(start, 1, mark);
        // Steps over the mark just put in, or a group mark of "." would be found again and taken
        // for the point. So 1,234.5 can become 1.234,5 in one pass.
        start += mark.size();
    }
}

// The form that the number asks for, or the last one where there are fewer.
bool AppendForm(std::string& out, const FormatValue& value, std::string_view forms, const NumberRules& rules) {
    if (!IsInteger(value) && !IsReal(value)) return false;
    const std::int64_t count = IsReal(value) ? ToInt64(std::ceil(value.real)) : value.integer;  // 1.5 is more than one
    // The rule gets the size without the sign, so -1 takes the same form as 1. Each step drops one
    // form from the front.
    for (int left = rules.form(count < 0 ? 0 - std::uint64_t(count) : std::uint64_t(count)); left > 0; --left)
        forms.remove_prefix(forms.find('|') + 1);  // stays at the last one: npos + 1 is 0
    for (const char letter : forms.substr(0, forms.find('|'))) {
        if (letter != '#') {
            out += letter;
            continue;
        }
        // Marks are exchanged from here on, so points and commas in the words of the form stay.
        // Where the rule picks the second form for 3, "# file|# files" gives "3 files".
        const std::size_t start = out.size();
        AppendNumber(out, value, {.mostDecimals = 2, .isGrouped = true});
        UseMarks(out, start, rules);
    }
    return true;
}

// `hole` is what stands between the braces: a place, and perhaps a colon and a format.
bool AppendHole(std::string& out, std::string_view hole, std::span<const FormatValue> values,
                const NumberRules& rules) {
    const std::size_t colon = std::min(hole.find(':'), hole.size());
    const char *digits = hole.data(), *digitsEnd = digits + colon;
    std::size_t place = 0;
    const auto [end, error] = std::from_chars(digits, digitsEnd, place);
    // The digits must reach the colon or the end, so "{}" and "{0 }" fail, as does a place without
    // a value.
    if (error != std::errc() || end != digitsEnd || place >= values.size()) return false;
    const FormatValue& value = values[place];
    const std::string_view format = hole.substr(std::min(colon + 1, hole.size()));
    // Asked before the other formats, as a bar marks plural forms whatever else stands there.
    if (format.find('|') != std::string_view::npos) return AppendForm(out, value, format, rules);
    const std::size_t start = out.size();
    if (!AppendFormatted(out, value, format)) return false;
    // Texts and moments keep their own points, such as those of "dd.MM.yyyy".
    if (IsInteger(value) || IsReal(value)) UseMarks(out, start, rules);
    return true;
}

bool AppendAll(std::string& out, std::string_view pattern, std::span<const FormatValue> values,
               const NumberRules& rules) {
    while (true) {
        const std::size_t brace = pattern.find_first_of("{}");
        // Copies up to the brace, or the whole rest when there is none.
        out += pattern.substr(0, brace);
        if (brace == std::string_view::npos) return true;
        pattern.remove_prefix(brace);
        // A doubled brace stands for one: "{{0}}" gives "{0}" and takes no value.
        if (pattern.size() > 1 && pattern[1] == pattern[0]) {
            out += pattern[0];
            pattern.remove_prefix(2);
            continue;
        }
        // The first closing brace ends the hole, so a format cannot contain one.
        const std::size_t end = pattern.find('}');
        if (pattern[0] == '}' || end == std::string_view::npos) return false;
        if (!AppendHole(out, pattern.substr(1, end - 1), values, rules)) return false;
        pattern.remove_prefix(end + 1);
    }
}

}  // namespace

bool TryFormat(std::string& out, std::string_view pattern, std::span<const FormatValue> values,
               const NumberRules& rules) {
    // `pattern` and the texts among the values must not lie in `out`, which is emptied before they
    // are read.
    out.clear();
    if (AppendAll(out, pattern, values, rules)) return true;
    out = pattern;
    return false;
}

std::string FormatValues(std::string_view pattern, std::span<const FormatValue> values) {
    // Written into a buffer that stays, so that the result is the only allocation.
    constexpr std::size_t largestKept = 4'096;
    // One for each thread, so no lock is needed.
    thread_local std::string buffer;
    const bool isFilled = TryFormat(buffer, pattern, values);
    // A short result is copied and the buffer keeps its memory for the next call. One above 4096
    // bytes is moved out, so that the thread does not hold on to a large block.
    std::string text = buffer.size() > largestKept ? std::move(buffer) : buffer;
    if (!isFilled) Log::Warning("Text does not fit its values: " + text);
    return text;
}

std::string ToText(const FormatValue& value) {
    std::string text;
    AppendPlain(text, value);
    return text;
}

}  // namespace tovrik
