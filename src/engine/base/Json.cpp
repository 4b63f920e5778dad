#include "engine/base/Json.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "engine/base/Text.h"

namespace tovrik {

namespace {

constexpr int DeepestNesting = 100;

// One pass over the text. The first fault ends it: `fault` says what, and where `next` stands.
class Parser {
public:
    Parser(std::string_view text, std::size_t mostValues) : text(text), mostValues(mostValues) {}

    std::optional<Json> Run() {
        if (text.starts_with("\uFEFF")) next = 3;
        Json json;
        if (!Value(json, 0)) return std::nullopt;
        SkipSpace();
        if (next < text.size() && !Fail("text after the end")) return std::nullopt;
        return json;
    }

    std::string Fault() const {
        const std::string_view before = text.substr(0, next);
        const std::size_t lineStart = before.rfind('\n') + 1;
        return std::string(fault) + " at line " + std::to_string(1 + std::ranges::count(before, '\n')) + ", column " +
               std::to_string(1 + next - lineStart);
    }

private:
    std::string_view text;
    std::size_t mostValues;
    std::size_t next = 0;
    std::size_t values = 0;
    const char* fault = "";

    bool Fail(const char* what) {
        fault = what;
        return false;
    }
    char Peek() const { return next < text.size() ? text[next] : '\0'; }
    bool Take(char c) {
        if (next >= text.size() || text[next] != c) return false;
        ++next;
        return true;
    }
    bool TakeWord(std::string_view word) {
        if (!text.substr(next).starts_with(word)) return Fail("unknown word");
        next += word.size();
        return true;
    }
    void SkipSpace() { next = std::min(text.find_first_not_of(" \t\r\n", next), text.size()); }

    bool Value(Json& to, int depth) {
        if (depth > DeepestNesting) return Fail("nesting too deep");
        if (++values > mostValues) return Fail("too many values");
        SkipSpace();
        switch (Peek()) {
            case '{': return Object(to, depth);
            case '[': return Array(to, depth);
            case '"': to.kind = Json::Kind::Text; return Text(to.text);
            case 't': to = true; return TakeWord("true");
            case 'f': to = false; return TakeWord("false");
            case 'n': return TakeWord("null");
            default: return Number(to);
        }
    }

    bool Object(Json& to, int depth) {
        to = Json::Object();
        ++next;
        SkipSpace();
        if (Take('}')) return true;
        do {
            SkipSpace();
            if (Peek() != '"') return Fail("field name expected");
            auto& [name, value] = to.fields.emplace_back();
            if (!Text(name)) return false;
            SkipSpace();
            if (!Take(':')) return Fail("colon expected");
            if (!Value(value, depth + 1)) return false;
            SkipSpace();
        } while (Take(','));
        return Take('}') || Fail("comma or closing brace expected");
    }

    bool Array(Json& to, int depth) {
        to = Json::Array();
        ++next;
        SkipSpace();
        if (Take(']')) return true;
        do {
            if (!Value(to.items.emplace_back(), depth + 1)) return false;
            SkipSpace();
        } while (Take(','));
        return Take(']') || Fail("comma or closing bracket expected");
    }

    bool Text(std::string& to) {
        for (++next; next < text.size(); ++next) {
            const std::size_t plain = next;
            while (next < text.size() && text[next] != '"' && text[next] != '\\' && std::uint8_t(text[next]) >= ' ')
                ++next;
            to += text.substr(plain, next - plain);
            if (Take('"')) {
                to = ValidUtf8(std::move(to));
                return true;
            }
            if (Peek() != '\\') break;
            ++next;
            if (!Escape(to)) return false;
        }
        return Fail(next < text.size() ? "control character in a text" : "text without an end");
    }

    bool Escape(std::string& to) {  // leaves `next` at its last letter
        constexpr std::string_view marks = "\"\\/bfnrt", meanings = "\"\\/\b\f\n\r\t";
        if (const std::size_t mark = marks.find(Peek()); next < text.size() && mark != std::string_view::npos) {
            to += meanings[mark];
            return true;
        }
        char16_t units[2];
        if (!CodeUnit(units[0])) return Fail("unknown escape");
        const bool isFirstOfPair = units[0] >> 10 == 0xD800 >> 10;
        const std::size_t end = next;
        if (isFirstOfPair && text.substr(next + 1).starts_with("\\u")) {
            next += 2;
            if (!CodeUnit(units[1])) return Fail("unknown escape");
            if (units[1] >> 10 == 0xDC00 >> 10) {
                to += FromUtf16({units, 2});
                return true;
            }
            next = end;  // not its partner: a letter of its own
        }
        to += FromUtf16({units, 1});
        return true;
    }

    bool CodeUnit(char16_t& unit) {  // from the u to the last of its four digits
        if (Peek() != 'u' || text.size() - next < 5) return false;
        const char* digits = text.data() + next + 1;
        std::uint16_t value = 0;
        if (std::from_chars(digits, digits + 4, value, 16).ptr != digits + 4) return false;
        unit = value;
        next += 4;
        return true;
    }

    bool Digits() {
        const std::size_t start = next;
        while (Peek() >= '0' && Peek() <= '9') ++next;
        return next > start;
    }

    bool Number(Json& to) {
        const std::size_t start = next;
        Take('-');
        const std::size_t first = next;
        if (!Digits()) return Fail(next < text.size() ? "value expected" : "unexpected end");
        const std::size_t whole = next;
        if (text[first] == '0' && whole - first > 1) return Fail("number with a leading zero");
        if (Take('.') && !Digits()) return Fail("digit expected");
        if (Take('e') || Take('E')) {
            if (!Take('+')) Take('-');
            if (!Digits()) return Fail("digit expected");
        }
        const char *from = text.data() + start, *end = text.data() + next;
        if (next == whole && std::from_chars(from, end, to.integer).ec == std::errc()) {
            to.kind = Json::Kind::Integer;
            return true;
        }
        // What no double can hold stays null, and so leaves its field at the default.
        double real = 0;
        if (std::from_chars(from, end, real).ec == std::errc() && std::isfinite(real)) to = real;
        return true;
    }
};

void WriteText(std::string& out, std::string_view text) {
    out += '"';
    for (char c : text) {
        switch (c) {
            case '"': out += "\\\""; break;
            case '\\': out += "\\\\"; break;
            case '\n': out += "\\n"; break;
            case '\r': out += "\\r"; break;
            case '\t': out += "\\t"; break;
            default:
                if (std::uint8_t(c) >= ' ') {
                    out += c;
                } else {
                    constexpr char digits[] = "0123456789abcdef";
                    out += "\\u00";
                    out += digits[c >> 4];
                    out += digits[c & 15];
                }
        }
    }
    out += '"';
}

void WriteReal(std::string& out, const Json& json) {
    if (!std::isfinite(json.real)) {  // JSON has no word for them
        out += "null";
        return;
    }
    char digits[32];
    const char* end = json.isSingle ? std::to_chars(digits, std::end(digits), static_cast<float>(json.real)).ptr
                                    : std::to_chars(digits, std::end(digits), json.real).ptr;
    const std::string_view number(digits, end);
    out += number;
    if (number.find_first_of(".e") == std::string_view::npos) out += ".0";
}

void WriteValue(std::string& out, const Json& json, bool isPretty, std::size_t depth);

template <class List, class WriteItem>
void WriteList(std::string& out, const List& list, const char (&brackets)[3], bool isPretty, std::size_t depth,
               WriteItem writeItem) {
    out += brackets[0];
    auto startLine = [&](std::size_t indent) {
        if (isPretty) out.append("\n").append(indent * 4, ' ');
    };
    for (std::size_t i = 0; i < list.size(); ++i) {
        if (i > 0) out += ',';
        startLine(depth + 1);
        writeItem(list[i]);
    }
    if (!list.empty()) startLine(depth);
    out += brackets[1];
}

void WriteValue(std::string& out, const Json& json, bool isPretty, std::size_t depth) {
    switch (json.kind) {
        case Json::Kind::Null: out += "null"; break;
        case Json::Kind::Boolean: out += json.integer ? "true" : "false"; break;
        case Json::Kind::Integer: out += std::to_string(json.integer); break;
        case Json::Kind::Real: WriteReal(out, json); break;
        case Json::Kind::Text: WriteText(out, json.text); break;
        case Json::Kind::Array:
            WriteList(out, json.items, "[]", isPretty, depth,
                      [&](const Json& item) { WriteValue(out, item, isPretty, depth + 1); });
            break;
        case Json::Kind::Object:
            WriteList(out, json.fields, "{}", isPretty, depth, [&](const auto& field) {
                WriteText(out, field.first);
                out += isPretty ? ": " : ":";
                WriteValue(out, field.second, isPretty, depth + 1);
            });
            break;
    }
}

template <class Integer> bool ReadWhole(const Json& from, Integer& to) {
    using Limits = std::numeric_limits<Integer>;
    if (from.kind == Json::Kind::Integer && from.integer >= Limits::min() && from.integer <= Limits::max()) {
        to = static_cast<Integer>(from.integer);
        return true;
    }
    constexpr double end = -static_cast<double>(Limits::min());
    if (from.kind == Json::Kind::Real && from.real >= -end && from.real < end && std::trunc(from.real) == from.real) {
        to = static_cast<Integer>(from.real);
        return true;
    }
    return false;
}

}  // namespace

const Json* Json::Find(std::string_view name) const {
    const auto found =
        std::find_if(fields.rbegin(), fields.rend(), [&](const auto& field) { return field.first == name; });
    return found == fields.rend() ? nullptr : &found->second;
}

void Json::Set(std::string name, Json value) {
    if (const Json* found = Find(name))
        *const_cast<Json*>(found) = std::move(value);
    else
        fields.emplace_back(std::move(name), std::move(value));
}

std::optional<Json> Json::Parse(std::string_view text, std::string* error, std::size_t mostValues) {
    Parser parser(text, mostValues);
    std::optional<Json> json = parser.Run();
    if (!json && error) *error = parser.Fault();
    return json;
}

std::string Json::Write(bool pretty) const {
    std::string text;
    WriteValue(text, *this, pretty, 0);
    return text;
}

bool ReadJson(const Json& from, bool& to) {
    if (from.kind != Json::Kind::Boolean) return false;
    to = from.integer != 0;
    return true;
}

bool ReadJson(const Json& from, std::int32_t& to) { return ReadWhole(from, to); }
bool ReadJson(const Json& from, std::int64_t& to) { return ReadWhole(from, to); }

bool ReadJson(const Json& from, float& to) {
    double value = 0;
    if (!ReadJson(from, value) || std::abs(value) > std::numeric_limits<float>::max()) return false;
    to = static_cast<float>(value);
    return true;
}

bool ReadJson(const Json& from, double& to) {
    if (from.kind != Json::Kind::Integer && from.kind != Json::Kind::Real) return false;
    to = from.kind == Json::Kind::Integer ? static_cast<double>(from.integer) : from.real;
    return true;
}

bool ReadJson(const Json& from, std::string& to) {
    if (from.kind != Json::Kind::Text) return false;
    to = from.text;
    return true;
}

}  // namespace tovrik
