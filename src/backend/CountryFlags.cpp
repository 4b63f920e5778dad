#include "backend/CountryFlags.h"

#include <map>
#include <optional>

#include "engine/base/Resources.h"
#include "engine/base/Text.h"

namespace tovrik {

namespace {

std::optional<std::map<std::string, std::string>> flags;  // paths by name, in capitals

std::string Find(std::string_view name) {
    if (!flags) {
        flags.emplace();
        for (const std::string& path : Resources::All(CountryFlags::Folder, {".png"}))
            flags->emplace(ToUpper(path.substr(path.rfind('/') + 1)), path);
    }
    const auto found = flags->find(ToUpper(Trim(name)));
    return found == flags->end() ? "" : found->second;
}

}  // namespace

std::string CountryFlags::For(std::string_view code) {
    return EqualsIgnoreCase(Trim(code), FallbackName) ? "" : Find(code);
}
std::string CountryFlags::Fallback() { return Find(FallbackName); }
void CountryFlags::ForgetCache() { flags.reset(); }

}  // namespace tovrik
