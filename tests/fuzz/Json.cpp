// Any text as JSON and as a record: what was read is written and read back the same.
#include "engine/base/Json.h"

#include "tests/fuzz/Fuzz.h"

namespace tovrik {

namespace {

struct Part {
    std::string text;
    float single = 0;
    std::optional<bool> flag;
    template <class F> void Fields(F& f) {
        f("text", text);
        f("single", single);
        f("flag", flag);
    }
};

struct Whole {
    std::int32_t small = 0;
    std::int64_t large = 0;
    double real = 0;
    std::vector<Part> parts;
    std::vector<std::vector<std::int32_t>> lists;
    template <class F> void Fields(F& f) {
        f("small", small);
        f("large", large);
        f("real", real);
        f("parts", parts);
        f("lists", lists);
    }
};

}  // namespace

void Try(std::span<const std::uint8_t> input) {
    std::string fault;
    const std::optional<Json> json = Json::Parse(AsText(input), &fault);
    Demand(json || !fault.empty(), "a fault has a reason");
    if (!json) return;
    for (const bool isPretty : {true, false}) {
        const std::string written = json->Write(isPretty);
        const std::optional<Json> again = Json::Parse(written);
        Demand(again && again->Write(isPretty) == written, "JSON comes back the same");
    }
    if (const auto record = FromJsonText<Whole>(AsText(input))) {
        const std::string written = ToJsonText(*record);
        const auto again = FromJsonText<Whole>(written);
        Demand(again && ToJsonText(*again) == written, "a record comes back the same");
    }
}

}  // namespace tovrik
