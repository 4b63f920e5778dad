// Packs as zip archives: looks into an uploaded one without unpacking it, and writes those to download.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tovrik::standin {

struct PackManifest {
    std::string name;
    std::string author;
    int soundCount = 0;
};

// None when it isn't a zip archive with a readable "theme.json" that lists sounds.
std::optional<PackManifest> ReadPackArchive(std::string_view archive);

struct ArchivedFile {
    std::string name, content;
};
std::string WriteArchive(const std::vector<ArchivedFile>& files);  // throws when it can't

}  // namespace tovrik::standin
