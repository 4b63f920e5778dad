// The lowest version that the server still accepts, and whether this build is older.
#pragma once
#include <string>
#include <string_view>

#include "engine/scene/Event.h"

namespace tovrik {

class RequiredVersion {
public:
    // The server's fields: phones have versions of their own.
    static constexpr std::string_view ColumnKey = "version_number", CamelKey = "versionNumber";
    static constexpr std::string_view MobileColumnKey = "version_number_mobile", MobileCamelKey = "versionNumberMobile";

    static const std::string& Required() { return required; }  // empty until the first answer
    static bool UpdateNeeded() { return updateNeeded; }
    static std::string Local();
    static inline Event<> Changed;

    static void Apply(std::string_view raw);
    static std::string Clean(std::string_view raw);
    // By numbers between dots, missing ones being 0. What cannot be compared is never older.
    static bool IsOlder(std::string_view local, std::string_view wanted);
    static void ForceForTesting(std::string_view version);  // an update is needed, whatever this build's version

    static void ResetState();

private:
    static inline std::string required;
    static inline bool updateNeeded = false;
};

}  // namespace tovrik
