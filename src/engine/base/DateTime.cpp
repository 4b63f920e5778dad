/*
 * Converts between ticks and calendar parts in UTC, and tells the time from the machine or from a
 * moment fixed for tests. One atomic holds both the fixed moment and, as -1, the sign that the
 * machine's clock applies.
 */
#include "engine/base/DateTime.h"

#include <atomic>
#include <chrono>
#include <ctime>

namespace tovrik {

namespace {

using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, DateTime::TicksPerSecond>>;

constexpr std::int64_t MachineTime = -1;
std::atomic<std::int64_t> fixedTicks = MachineTime;
std::atomic<int> fixedOffsetMinutes = 0;

}  // namespace

DateTime::Parts DateTime::ToParts() const {
    using namespace std::chrono;
    const sys_time<Ticks> moment{Ticks{ticks - UnixEpochTicks}};
    // Floor rounds towards the past, so one second before 1970 falls on 31 December 1969 at
    // 23:59:59 rather than giving a negative time.
    const auto day = floor<days>(moment);
    const year_month_day date{day};
    const hh_mm_ss time{floor<seconds>(moment - day)};
    return {int(date.year()),          int(unsigned(date.month())), int(unsigned(date.day())),
            int(time.hours().count()), int(time.minutes().count()), int(time.seconds().count())};
}

DateTime DateTime::FromParts(const Parts& p) {
    using namespace std::chrono;
    // The month must be 1 to 12. A day beyond the month's end carries over: 30 February 2023
    // becomes 2 March.
    const sys_days day{year{p.year} / month(unsigned(p.month)) / std::chrono::day(unsigned(p.day))};
    const seconds moment = day.time_since_epoch() + hours{p.hour} + minutes{p.minute} + seconds{p.second};
    return FromUnixSeconds(moment.count());
}

DateTime Clock::UtcNow() {
    // Read once into a local, so that a switch of clocks in between can't return the -1.
    if (const std::int64_t ticks = fixedTicks; ticks != MachineTime) return {ticks};
    const auto sinceEpoch = std::chrono::system_clock::now().time_since_epoch();
    return {DateTime::UnixEpochTicks + std::chrono::duration_cast<Ticks>(sinceEpoch).count()};
}

int Clock::LocalOffsetMinutes() {
    if (fixedTicks != MachineTime) return fixedOffsetMinutes;
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    return localtime_r(&now, &local) ? static_cast<int>(local.tm_gmtoff / 60) : 0;
}

void Clock::SetForTests(DateTime now, int localOffsetMinutes) {
    // The offset goes in first: whoever sees the fixed moment then finds its offset in place.
    fixedOffsetMinutes = localOffsetMinutes;
    fixedTicks = now.ticks;
}

void Clock::UseMachine() { fixedTicks = MachineTime; }

}  // namespace tovrik
