#include "core/ColourField.h"

#include <charconv>

namespace tovrik {

bool ReadJson(const Json& from, Colour& to) {
    std::uint32_t hex = 0;
    const char *start = from.text.data(), *end = start + from.text.size();
    if (from.text.size() != 6 || std::from_chars(start, end, hex, 16).ptr != end) return false;
    to = Rgb(hex);
    return true;
}

}  // namespace tovrik
