/*
 * Turns a ban's length into words in the largest unit that it fills. Counts are rounded up so that
 * the text never understates the wait: 90000 s reads as 2 days.
 */
#include "core/switches/PlayerBan.h"

#include <algorithm>
#include <cmath>

#include "localization/Localized.h"

namespace tovrik {

std::string PlayerBan::Describe(int seconds) {
    constexpr float minute = 60, hour = 3600, day = 86'400;
    const auto count = [&](float unit) { return static_cast<int>(std::ceil(static_cast<float>(seconds) / unit)); };
    if (static_cast<float>(seconds) >= day) return Plural(count(day), "ban.day", "ban.days");
    if (static_cast<float>(seconds) >= hour) return Plural(count(hour), "ban.hour", "ban.hours");
    // The floor of 1 keeps 0 s from reading as no minutes.
    return Plural(std::max(1, count(minute)), "ban.minute", "ban.minutes");
}

std::string PlayerBan::Plural(int count, std::string_view singularKey, std::string_view pluralKey) {
    return Localized::Format(count < 2 ? singularKey : pluralKey, count);
}

}  // namespace tovrik
