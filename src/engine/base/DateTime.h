// A moment in UTC, in ticks of 100 ns since the start of year 1: what settings and files store.
#pragma once
#include <compare>
#include <cstdint>

namespace tovrik {

struct DateTime {
    static constexpr std::int64_t TicksPerSecond = 10'000'000;
    static constexpr std::int64_t TicksPerDay = 86'400 * TicksPerSecond;
    static constexpr std::int64_t UnixEpochTicks = 621'355'968'000'000'000;

    std::int64_t ticks = 0;

    static constexpr DateTime FromUnixSeconds(std::int64_t seconds) {
        return {UnixEpochTicks + seconds * TicksPerSecond};
    }
    constexpr std::int64_t UnixSeconds() const { return (ticks - UnixEpochTicks) / TicksPerSecond; }
    constexpr DateTime PlusSeconds(double seconds) const {
        return {ticks + static_cast<std::int64_t>(seconds * static_cast<double>(TicksPerSecond))};
    }

    struct Parts {
        int year, month, day, hour, minute, second;
    };
    Parts ToParts() const;
    static DateTime FromParts(const Parts& parts);
    constexpr auto operator<=>(const DateTime&) const = default;
};

// The wall clock. Tests set it; otherwise it is the machine's.
class Clock {
public:
    static DateTime UtcNow();
    static int LocalOffsetMinutes();                                    // of the player's time zone, now
    static void SetForTests(DateTime now, int localOffsetMinutes = 0);  // stands still until set again
    static void UseMachine();
};

}  // namespace tovrik
