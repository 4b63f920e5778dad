/*
 * Compares this build's version with the one the server asks for and remembers whether an update
 * is needed. Apply cleans the server's text, lets IsOlder judge it and raises Changed only if the
 * text or the verdict differs from before.
 */
#include "core/switches/RequiredVersion.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/device/Application.h"

namespace tovrik {

namespace {

std::optional<std::int32_t> PartAt(const std::vector<std::string>& parts, std::size_t index) {
    // A missing part is 0, so 1.2 equals 1.2.0; an unreadable one gives no value, which ends the
    // comparison.
    return index < parts.size() ? ParseInt32(parts[index]) : 0;
}

}  // namespace

std::string RequiredVersion::Local() { return Application::Version(); }
std::string RequiredVersion::Clean(std::string_view raw) { return std::string(Trim(Trim(Trim(raw), "\""))); }

bool RequiredVersion::IsOlder(std::string_view local, std::string_view wanted) {
    if (IsBlank(local) || IsBlank(wanted)) return false;
    const std::vector<std::string> mine = Split(local, '.'), theirs = Split(wanted, '.');
    for (std::size_t i = 0; i < std::max(mine.size(), theirs.size()); ++i) {
        const auto own = PartAt(mine, i), asked = PartAt(theirs, i);
        if (!own || !asked) return false;
        // The first difference decides, and later parts aren't read. Parts compare as numbers: 1.9
        // is older than 1.10, which comparing text would get wrong.
        if (*own != *asked) return *own < *asked;
    }
    return false;
}

void RequiredVersion::Apply(std::string_view raw) {
    const std::string wanted = Clean(raw);
    const bool isOlder = IsOlder(Local(), wanted);
    if (required == wanted && updateNeeded == isOlder) return;
    required = wanted;
    updateNeeded = isOlder;
    if (isOlder) {
        Log::Warning("[Version] Ce build est en " + Local() + ", le serveur exige " + wanted +
                     " : mise a jour imposee.");
    }
    Changed.Raise();
}

void RequiredVersion::ForceForTesting(std::string_view version) {
    required = Clean(version);
    // Skips the comparison; the next Apply judges anew and may take this back.
    updateNeeded = true;
    Changed.Raise();
}

void RequiredVersion::ResetState() {
    required.clear();
    updateNeeded = false;
    Changed.Clear();
}

}  // namespace tovrik
