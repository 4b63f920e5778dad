// The data folder and what is done to files in it. Whole files and folders are replaced by writing beside them and
// swapping, so that a failure or a power cut leaves the old or the new one.
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/DateTime.h"

namespace tovrik {

using Path = std::filesystem::path;
using ByteList = std::vector<std::uint8_t>;

class Files {
public:
    static Path DataFolder();                // the player's own, kept between runs; created on first use
    static Path TemporaryFolder();           // on the same volume as the data folder, so that Swap can move out of it
    static void SetDataFolder(Path folder);  // for tests and for --data; settings and stores follow it

    static std::optional<ByteList> Read(const Path& file, std::size_t maxBytes = std::size_t(256) << 20);
    static std::optional<std::string> ReadText(const Path& file, std::size_t maxBytes = std::size_t(64) << 20);
    static bool Replace(const Path& file, std::span<const std::uint8_t> bytes);  // all or nothing; makes its folder
    static bool Replace(const Path& file, std::string_view text);
    static bool ReplaceSecret(const Path& file, std::string_view text);  // readable by the owner only

    static void DeleteHalfWritten(const Path& in);  // what processes left there that were killed while replacing a file

    static std::vector<Path> Folders(const Path& in);  // direct ones, in ordinal order of their paths
    static std::vector<Path> List(const Path& in);     // direct files, likewise
    static bool DeleteFolder(const Path& folder);      // with all it holds; true when nothing is left
    static bool Delete(const Path& file);
    static std::optional<DateTime> WriteTime(const Path& file);

    // Moves `staged` to `target`; what was there comes back if that fails.
    static bool Swap(const Path& staged, const Path& target);

    // An outside name as one harmless path segment: no separators, control characters, "." or ".."; may be empty.
    static std::string SafeName(std::string_view name);
    static bool IsInside(const Path& path, const Path& folder);  // links and dots resolved; no folder is in itself
};

// Counts real bytes while inflating: declared sizes are not trusted.
struct ZipLimits {
    std::size_t maxEntries = 2'000;
    std::uint64_t maxBytes = std::uint64_t(512) << 20;
};
enum class ZipResult : std::uint8_t { Done, Unreadable, UnsafeName, TooLarge, WriteFailed };

class Zip {
public:
    // Into a new or empty folder. Entries that would leave it give UnsafeName; a failure leaves no folder.
    static ZipResult Extract(const Path& archive, const Path& folder, const ZipLimits& limits = {},
                             const std::function<void(float part)>& progress = {});
    static bool Pack(const Path& folder, const Path& archive);  // paths inside are relative to the folder
};

}  // namespace tovrik
