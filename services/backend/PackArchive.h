// Looks into an uploaded pack without unpacking it.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace tovrik::standin {

struct PackManifest {
    std::string name;
    std::string author;
    int soundCount = 0;
};

// None when it isn't a zip archive with a readable "theme.json" that lists sounds.
std::optional<PackManifest> ReadPackArchive(std::string_view archive);

}  // namespace tovrik::standin
