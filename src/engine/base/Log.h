// The game's log: one line an entry, three levels. Tests read what was logged through LogCapture.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace tovrik {

enum class LogLevel : std::uint8_t { Info, Warning, Error };

// Callable from any thread.
class Log {
public:
    static void Info(std::string_view text) { Write(LogLevel::Info, text); }        // a notable, normal event
    static void Warning(std::string_view text) { Write(LogLevel::Warning, text); }  // a problem, and the fallback taken
    static void Error(std::string_view text) { Write(LogLevel::Error, text); }      // something that breaks a feature
    static void Write(LogLevel level, std::string_view text);
};

// While one lives, entries go to it instead of the standard streams.
class LogCapture {
public:
    struct Entry {
        LogLevel level;
        std::string text;
    };
    LogCapture();
    ~LogCapture();
    LogCapture(const LogCapture&) = delete;
    LogCapture& operator=(const LogCapture&) = delete;

    std::vector<Entry> Entries() const;
    bool Has(std::string_view part) const;  // in any entry
    bool Has(LogLevel level, std::string_view part) const;
    int Count(std::string_view part) const;
    void Clear();

private:
    friend class Log;
    std::vector<Entry> entries;
    LogCapture* outer;
};

}  // namespace tovrik
