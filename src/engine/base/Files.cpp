/*
 * Reads and replaces whole files, lists and clears folders, and puts staged folders in the place
 * of old ones. What is still being built or swapped carries a name from Beside, which holds the
 * number of its process; AbandonedName reads that number back, so that later clean-ups can tell
 * leftovers from what a running process still uses. Reading goes through ReadAll, replacing
 * through ReplaceFile and listing through Entries. SweepTemporary and FinishSwaps count this
 * process's own number as gone, so they must run before it has work of its own in those folders.
 */
#include "engine/base/Files.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <mutex>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

#include "engine/base/Text.h"

namespace tovrik {

namespace fs = std::filesystem;

namespace {

// Held whenever chosenDataFolder is read or written, and in DataFolder also while the folder is
// made.
std::mutex guard;
Path chosenDataFolder;  // empty: the default

// A relative XDG_DATA_HOME is passed over, as is an empty HOME. With HOME=/home/a alone the result
// is /home/a/.local/share/tovrik.
Path DefaultDataFolder() {
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && Path(data).is_absolute()) return Path(data) / "tovrik";
    if (const char* home = std::getenv("HOME"); home && *home) return Path(home) / ".local/share/tovrik";
    return fs::temp_directory_path() / "tovrik";
}

// Owns one descriptor. A copy would close the same number twice, and by then it might belong to
// another file.
class OpenFile {
public:
    // O_CLOEXEC keeps the descriptor out of programs that this process starts. The mode counts
    // when a file is created, less the umask.
    OpenFile(const Path& file, int flags, mode_t mode = 0) : handle(open(file.c_str(), flags | O_CLOEXEC, mode)) {}
    ~OpenFile() { Close(); }
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;

    explicit operator bool() const { return handle >= 0; }
    int Handle() const { return handle; }
    // The handle becomes -1 before the result is known, so the destructor does not close it again.
    // The result matters, as some volumes report a failed write at close.
    bool Close() { return handle < 0 || close(std::exchange(handle, -1)) == 0; }

    // One call may take fewer bytes than asked, so the loop goes on with the rest. A call
    // interrupted by a signal is repeated.
    bool Write(std::span<const std::uint8_t> bytes) {
        while (!bytes.empty()) {
            const ssize_t written = write(handle, bytes.data(), bytes.size());
            if (written < 0 && errno == EINTR) continue;
            if (written <= 0) return false;
            bytes = bytes.subspan(static_cast<std::size_t>(written));
        }
        return true;
    }

private:
    int handle;
};

constexpr std::string_view HalfWritten = ".new-";

// A name beside `path` that nothing else uses, so that two writers never share a half-written file.
Path Beside(const Path& path) {
    // Atomic, as threads may ask at once. It starts anew in each process, hence the process number
    // in the name.
    static std::atomic<unsigned> count = 0;
    Path beside = path;
    // The first name for "a.json" in process 812 is "a.json.new-812-1".
    beside += std::string(HalfWritten) + std::to_string(getpid()) + "-" + std::to_string(++count);
    return beside;
}

// The name that a half-written or half-swapped thing was to have; none unless its writer is gone.
std::optional<std::string> AbandonedName(const Path& path, bool isOwnGone) {
    const std::string name = path.filename();
    const std::size_t mark = name.rfind(HalfWritten);
    // Reads 812 from "812-1", stopping at the dash. Zero and below must not reach kill, where they
    // stand for process groups.
    const int writer = mark == name.npos ? 0 : std::atoi(name.c_str() + mark + HalfWritten.size());
    if (writer <= 0) return std::nullopt;
    // Signal 0 sends nothing and asks whether the process exists. A refusal for lack of rights
    // means that it does, so ESRCH alone counts as gone. For its own number the caller decides,
    // since an earlier process may have had the same one.
    const bool isGone = writer == getpid() ? isOwnGone : kill(writer, 0) != 0 && errno == ESRCH;
    return isGone ? std::optional(name.substr(0, mark)) : std::nullopt;
}

bool Say(std::string* error, const std::error_code& why) {
    if (error) *error = why.message();
    return false;
}
std::error_code LastError() { return {errno, std::generic_category()}; }

// The path itself without a separator at its end: what can be renamed.
Path Plain(const Path& path) { return path.has_filename() ? path : path.parent_path(); }

bool ReplaceFile(const Path& file, std::span<const std::uint8_t> bytes, mode_t access) {
    std::error_code error;
    const Path folder = file.has_parent_path() ? file.parent_path() : Path(".");
    fs::create_directories(folder, error);
    const Path beside = Beside(file);
    unlink(beside.c_str());  // left by a killed process that had the same number
    // O_EXCL refuses a name that exists, links included. The access is set at creation, so a
    // secret is at no moment open to others.
    OpenFile written(beside, O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW, access);
    if (!written) return false;
    // The bytes must be on the disk before the rename, or a power cut could leave the new name
    // with missing content.
    const bool isWritten = written.Write(bytes) && fsync(written.Handle()) == 0;
    // Close stands first so that it runs even after a failed write. The rename then replaces the
    // old file in one step.
    if (!written.Close() || !isWritten || std::rename(beside.c_str(), file.c_str()) != 0) {
        unlink(beside.c_str());
        return false;
    }
    // The new name is an entry of the folder, which needs its own sync. A failure here is not
    // reported, as the file is already in place.
    if (OpenFile names(folder, O_RDONLY | O_DIRECTORY); names) fsync(names.Handle());
    return true;
}

std::span<const std::uint8_t> Bytes(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

enum class Longer : std::uint8_t { IsRefused, IsCut };

template <class Container>
std::optional<Container> ReadAll(const Path& path, std::size_t maxBytes, Longer longer = Longer::IsRefused) {
    OpenFile file(path, O_RDONLY | O_NONBLOCK);  // or opening a pipe would wait for its writer
    struct stat facts{};
    // The facts come from the open handle, so what is checked is also what is read. Folders, pipes
    // and devices give nothing.
    if (!file || fstat(file.Handle(), &facts) != 0 || !S_ISREG(facts.st_mode)) return std::nullopt;
    if (longer == Longer::IsRefused && std::cmp_greater(facts.st_size, maxBytes)) return std::nullopt;
    Container content;
    // The size is settled here: what is appended meanwhile is not read. ReadHead with 16 bytes
    // gets 10 from a file of 10.
    content.resize(std::min(static_cast<std::size_t>(facts.st_size), maxBytes));
    std::size_t size = 0;
    while (size < content.size()) {
        const ssize_t got = read(file.Handle(), content.data() + size, content.size() - size);
        if (got < 0 && errno == EINTR) continue;
        if (got < 0) return std::nullopt;
        if (got == 0) break;  // shortened meanwhile
        size += static_cast<std::size_t>(got);
    }
    content.resize(size);
    return content;
}

template <class IsWanted> std::vector<Path> Entries(const Path& in, IsWanted isWanted) {
    std::vector<Path> found;
    std::error_code error;
    for (fs::directory_iterator entry(in, error), end; !error && entry != end; entry.increment(error)) {
        // Kept apart from `error`, so that one unreadable entry is passed over without ending the
        // walk.
        std::error_code unreadable;
        if (isWanted(*entry, unreadable)) found.push_back(entry->path());
    }
    // The system gives entries in no fixed order.
    std::ranges::sort(found, [](const Path& a, const Path& b) { return OrdinalLess{}(a.native(), b.native()); });
    return found;
}

}  // namespace

Path Files::DataFolder() {
    std::lock_guard lock(guard);
    const Path folder = chosenDataFolder.empty() ? DefaultDataFolder() : chosenDataFolder;
    std::error_code error;  // who writes there finds out
    // True when the folder was newly made, so the permissions of an existing one stay as they are.
    if (fs::create_directories(folder, error)) fs::permissions(folder, fs::perms::owner_all, error);
    return folder;
}

void Files::SetDataFolder(Path folder) {
    std::lock_guard lock(guard);
    chosenDataFolder = std::move(folder);
}

Path Files::TemporaryFolder() {
    const Path folder = DataFolder() / "temporary";
    std::error_code error;
    fs::create_directories(folder, error);
    return folder;
}

Path Files::NewTemporaryFolder() {
    // The name carries this process's number, which keeps SweepTemporary of other processes away
    // while this one runs.
    const Path folder = Beside(TemporaryFolder() / "folder");
    MakeEmptyFolder(folder);  // who writes there finds out
    return folder;
}

void Files::SweepTemporary() {
    const Path folder = DataFolder() / "temporary";
    const auto isInUse = [](const Path& path) {
        // In use means marked and not known to be abandoned. Names without the mark are swept too.
        return path.filename().native().find(HalfWritten) != std::string::npos && !AbandonedName(path, true);
    };
    for (const Path& left : Folders(folder))
        if (!isInUse(left)) DeleteFolder(left);
    for (const Path& left : List(folder))
        if (!isInUse(left)) Delete(left);
}

std::optional<ByteList> Files::Read(const Path& file, std::size_t maxBytes) {
    return ReadAll<ByteList>(file, maxBytes);
}

std::optional<ByteList> Files::ReadHead(const Path& file, std::size_t bytes) {
    return ReadAll<ByteList>(file, bytes, Longer::IsCut);
}

std::optional<std::string> Files::ReadText(const Path& file, std::size_t maxBytes) {
    return ReadAll<std::string>(file, maxBytes);
}

// Permissions come from the mode given here less the umask, not from the file that is replaced.
bool Files::Replace(const Path& file, std::span<const std::uint8_t> bytes) { return ReplaceFile(file, bytes, 0666); }
bool Files::Replace(const Path& file, std::string_view text) { return ReplaceFile(file, Bytes(text), 0666); }
bool Files::ReplaceSecret(const Path& file, std::string_view text) { return ReplaceFile(file, Bytes(text), 0600); }

void Files::DeleteHalfWritten(const Path& in) {
    for (const Path& file : List(in))
        if (AbandonedName(file, false)) Delete(file);
}

std::vector<Path> Files::Folders(const Path& in) {
    return Entries(in, [](const auto& entry, std::error_code& error) { return entry.is_directory(error); });
}

std::vector<Path> Files::List(const Path& in) {
    return Entries(in, [](const auto& entry, std::error_code& error) { return entry.is_regular_file(error); });
}

bool Files::DeleteFolder(const Path& folder) {
    if (folder.empty()) return false;
    std::error_code error;
    fs::remove_all(folder, error);
    // Looks again instead of trusting the removal, so a folder that was not there counts as
    // deleted. A dangling link still counts as something left.
    return !fs::exists(fs::symlink_status(folder, error));
}

bool Files::MakeEmptyFolder(const Path& folder, std::string* error) {
    std::error_code failure;
    fs::remove_all(folder, failure);
    if (!failure) fs::create_directories(folder, failure);
    return !failure || Say(error, failure);
}

bool Files::Delete(const Path& file) {
    std::error_code error;
    // Refuses even an empty folder, which fs::remove would take. A link to a folder is not
    // followed and may go.
    const bool isFolder = fs::is_directory(fs::symlink_status(file, error));
    return !isFolder && fs::remove(file, error);
}

bool Files::Swap(const Path& staged, const Path& target, std::string* error) {
    // With "mods/a/" left as it is, Beside would name something inside the folder instead of next
    // to it.
    const Path from = Plain(staged), to = Plain(target);
    std::error_code ignored;
    if (!fs::exists(fs::symlink_status(from, ignored)))
        return Say(error, std::make_error_code(std::errc::no_such_file_or_directory));
    if (!fs::exists(fs::symlink_status(to, ignored))) {
        fs::create_directories(to.parent_path(), ignored);
        return std::rename(from.c_str(), to.c_str()) == 0 || Say(error, LastError());
    }
    // The target name exists throughout. Afterwards `from` holds the old content, which is cleared
    // away.
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_EXCHANGE) == 0) {
        fs::remove_all(from, ignored);
        return true;
    }
    // Not every volume can exchange two names in one step.
    const Path old = Beside(to);
    fs::remove_all(old, ignored);  // left by a killed process that had the same number
    // Between the two renames the target is missing. A process killed there leaves the old one
    // under its marked name, which FinishSwaps turns back.
    if (std::rename(to.c_str(), old.c_str()) != 0) return Say(error, LastError());
    if (std::rename(from.c_str(), to.c_str()) != 0) {
        // Taken before the rename back, which may change errno.
        const std::error_code failure = LastError();
        std::rename(old.c_str(), to.c_str());
        return Say(error, failure);
    }
    fs::remove_all(old, ignored);
    return true;
}

void Files::FinishSwaps(const Path& in) {
    for (const Path& folder : Folders(in)) {
        const std::optional<std::string> name = AbandonedName(folder, true);
        if (!name) continue;
        std::error_code ignored;
        const Path target = in / *name;
        // "pack.new-812-1" becomes "pack" again unless a "pack" is there, in which case the
        // leftover is deleted.
        if (fs::exists(fs::symlink_status(target, ignored)) || std::rename(folder.c_str(), target.c_str()) != 0)
            DeleteFolder(folder);
    }
}

std::string Files::SafeName(std::string_view name) {
    std::string safe;
    while (!name.empty()) {
        const char32_t letter = NextLetter(name);
        if (letter != U'/' && letter != U'\\' && !IsControl(letter)) AppendUtf8(safe, letter);
    }
    // Checked after the filtering, because "./." becomes ".." once its separator is gone.
    return safe == "." || safe == ".." ? "" : safe;
}

bool Files::IsInside(const Path& path, const Path& folder) {
    std::error_code error;
    // Works for paths that do not exist yet: the part that exists is resolved, the rest tidied.
    const Path outer = Plain(fs::weakly_canonical(folder, error));
    if (error) return false;
    const Path inner = Plain(fs::weakly_canonical(path, error));
    if (error) return false;
    // Compares whole segments, so /data/ab is not inside /data/a. The folder must be used up while
    // the path has something left.
    const auto [outerRest, innerRest] = std::ranges::mismatch(outer, inner);
    return outerRest == outer.end() && innerRest != inner.end();
}

}  // namespace tovrik
