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
    static Path NewTemporaryFolder();        // an empty one in it that nothing else uses
    static void SweepTemporary();            // at start-up: what processes left there that are gone
    static void SetDataFolder(Path folder);  // for tests and for --data; settings and stores follow it

    static std::optional<ByteList> Read(const Path& file, std::size_t maxBytes = std::size_t(256) << 20);
    static std::optional<ByteList> ReadHead(const Path& file, std::size_t bytes);  // all of a shorter file
    static std::optional<std::string> ReadText(const Path& file, std::size_t maxBytes = std::size_t(64) << 20);
    static bool Replace(const Path& file, std::span<const std::uint8_t> bytes);  // all or nothing; makes its folder
    static bool Replace(const Path& file, std::string_view text);
    static bool ReplaceSecret(const Path& file, std::string_view text);  // readable by the owner only

    static void DeleteHalfWritten(const Path& in);  // what processes left there that were killed while replacing a file

    static std::vector<Path> Folders(const Path& in);  // direct ones, in ordinal order of their paths
    static std::vector<Path> List(const Path& in);     // direct files, likewise
    static bool DeleteFolder(const Path& folder);      // with all it holds; true when nothing is left
    static bool MakeEmptyFolder(const Path& folder, std::string* error = nullptr);  // whatever was there
    static bool Delete(const Path& file);

    // Moves `staged` to `target`; what was there comes back if that fails. `error`, if given, gets the reason.
    static bool Swap(const Path& staged, const Path& target, std::string* error = nullptr);
    // At start-up, before anything is swapped there: a process killed within Swap may have left a folder under another
    // name. It comes back if nothing took its place, else it goes.
    static void FinishSwaps(const Path& in);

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

// Gets the names of all entries, with "/" between folders, and answers for each where it goes in the folder: empty for
// nowhere. Chosen entries become plain files, whatever they were.
using ZipChoice = std::function<std::vector<std::string>(const std::vector<std::string>& names)>;

class Zip {
public:
    // Into a new or empty folder: everything, or what is chosen. Entries that would leave it, and links, give
    // UnsafeName. A failure leaves no folder.
    static ZipResult Extract(const Path& archive, const Path& folder, const ZipLimits& limits = {},
                             const std::function<void(float part)>& progress = {}, const ZipChoice& choose = {});
    static bool Pack(const Path& folder, const Path& archive);  // paths inside are relative to the folder
};

}  // namespace tovrik
