// Any pattern, filled with values of every kind: translators write them.
#include "engine/base/Format.h"

#include <limits>

#include "tests/fuzz/Fuzz.h"

namespace tovrik {

void Try(std::span<const std::uint8_t> input) {
    const std::string_view pattern = AsText(input);
    const FormatValue values[] = {std::numeric_limits<std::int64_t>::min(),
                                  std::numeric_limits<double>::max(),
                                  -0.000123f,
                                  "name",
                                  DateTime::FromUnixSeconds(1'780'000'000),
                                  std::uint8_t(200),
                                  true,
                                  std::numeric_limits<double>::infinity(),
                                  DateTime{}};
    std::string text;
    if (!TryFormat(text, pattern, values)) Demand(text == pattern, "a broken pattern is shown as it stands");
    Demand(text.size() <= 600 * pattern.size(), "a text stays in proportion to its pattern");
}

}  // namespace tovrik
