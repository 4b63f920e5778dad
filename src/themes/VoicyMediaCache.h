// The sound and picture files of the outside sound service Voicy, fetched once per device. They stay until they are
// forgotten.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "core/Moment.h"
#include "engine/base/Files.h"
#include "engine/scene/Routine.h"

namespace tovrik {

class VoicyMediaCache {
public:
    static constexpr double TimeoutSeconds = 30;
    static constexpr std::uint64_t MaxBytes = std::uint64_t(32) << 20;  // of one file

    static Path Root();
    static bool IsVoicyUrl(std::string_view address);  // of the service's media domain, or of one within it

    // Where the file of an address is kept. The extension is the address's own if it has a short one.
    static Path PathFor(const std::string& address, const std::string& fallbackExtension);
    static bool TryGet(const std::string& address, const std::string& fallbackExtension, Path& file);

    struct Fetched {
        Path file;
        std::string error;      // then there is no file
        bool isCutOff = false;  // no whole answer came
    };
    // Requests of the same address share one download.
    static Routine<Fetched> Fetch(std::string address, std::string fallbackExtension);

    static void Discard(const Path& file);
    static void Forget(const std::string& address, const std::string& fallbackExtension);
    static void Forget(const std::string& address);  // whatever extension it was kept under
    static void ResetState() { inFlight.clear(); }

private:
    struct Mark;
    static inline std::map<std::string, Moment> inFlight;  // by address: when its download began
};

}  // namespace tovrik
