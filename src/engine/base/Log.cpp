#include "engine/base/Log.h"

#include <algorithm>
#include <cstdio>
#include <mutex>
#include <utility>

namespace tovrik {

namespace {
std::mutex guard;
LogCapture* capture = nullptr;
}  // namespace

void Log::Write(LogLevel level, std::string_view text) {
    std::lock_guard lock(guard);
    if (capture) {
        capture->entries.push_back({level, std::string(text)});
        return;
    }
    constexpr std::string_view marks[] = {"", "warning: ", "error: "};
    std::string line(marks[static_cast<int>(level)]);
    line += text;
    // Names from outside must not start lines of their own, nor command the terminal.
    std::ranges::replace_if(line, [](unsigned char c) { return c < ' ' || c == 0x7F; }, ' ');
    line += '\n';
    std::FILE* out = level == LogLevel::Info ? stdout : stderr;
    std::fwrite(line.data(), 1, line.size(), out);
    std::fflush(out);
}

LogCapture::LogCapture() {
    std::lock_guard lock(guard);
    outer = std::exchange(capture, this);
}

LogCapture::~LogCapture() {
    std::lock_guard lock(guard);
    capture = outer;
}

std::vector<LogCapture::Entry> LogCapture::Entries() const {
    std::lock_guard lock(guard);
    return entries;
}

int LogCapture::Count(std::string_view part) const {
    std::lock_guard lock(guard);
    return static_cast<int>(
        std::ranges::count_if(entries, [&](const Entry& e) { return e.text.find(part) != std::string::npos; }));
}

bool LogCapture::Has(std::string_view part) const { return Count(part) > 0; }

bool LogCapture::Has(LogLevel level, std::string_view part) const {
    std::lock_guard lock(guard);
    return std::ranges::any_of(
        entries, [&](const Entry& e) { return e.level == level && e.text.find(part) != std::string::npos; });
}

void LogCapture::Clear() {
    std::lock_guard lock(guard);
    entries.clear();
}

}  // namespace tovrik
