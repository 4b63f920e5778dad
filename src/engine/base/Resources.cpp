#include "engine/base/Resources.h"

#include <algorithm>
#include <limits>
#include <map>
#include <mutex>
#include <set>

#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace tovrik {

namespace fs = std::filesystem;

namespace {

std::vector<Path> DefaultFolders() {
    std::error_code error;
    const Path program = fs::read_symlink("/proc/self/exe", error).parent_path();
    return {program / "../../assets", program / "../assets"};
}

struct State {
    std::mutex guard;  // packs and pictures are read by workers, too
    std::vector<Path> folders = DefaultFolders();
    std::set<std::string, std::less<>> missing;
};

State& Shared() {
    static State& state = *new State;  // never freed: workers may still read while the program ends
    return state;
}

std::vector<Path> SearchedFolders() {
    std::lock_guard lock(Shared().guard);
    return Shared().folders;
}

void ReportMissing(std::string_view path) {
    {
        std::lock_guard lock(Shared().guard);
        if (!Shared().missing.emplace(path).second) return;
    }
    Log::Warning("[Resources] Missing: " + std::string(path));
}

bool StaysInside(const Path& path) { return path.is_relative() && std::ranges::find(path, "..") == path.end(); }

}  // namespace

static std::vector<Path> Search(std::string_view path, std::initializer_list<std::string_view> endings,
                                std::size_t most) {
    std::vector<Path> files;
    if (StaysInside(path)) {
        for (const Path& folder : SearchedFolders())
            for (std::string_view ending : endings) {
                Path file = folder / path;
                file += ending;
                std::error_code error;
                if (fs::is_regular_file(file, error)) files.push_back(std::move(file));
                if (files.size() == most) return files;
            }
    }
    if (files.empty()) ReportMissing(path);
    return files;
}

std::optional<Path> Resources::Find(std::string_view path, std::initializer_list<std::string_view> endings) {
    std::vector<Path> files = Search(path, endings, 1);
    return files.empty() ? std::nullopt : std::optional(std::move(files.front()));
}

std::vector<Path> Resources::FindAll(std::string_view path, std::initializer_list<std::string_view> endings) {
    return Search(path, endings, std::numeric_limits<std::size_t>::max());
}

std::optional<std::string> Resources::Text(std::string_view path) {
    const std::optional<Path> file = Find(path, {".json", ".txt"});
    std::optional<std::string> text = file ? Files::ReadText(*file) : std::nullopt;
    if (text && text->starts_with("\uFEFF")) text->erase(0, 3);
    return text;
}

std::optional<ByteList> Resources::Bytes(std::string_view path, std::initializer_list<std::string_view> endings) {
    const std::optional<Path> file = Find(path, endings);
    return file ? Files::Read(*file) : std::nullopt;
}

std::vector<std::string> Resources::All(std::string_view folder, std::initializer_list<std::string_view> endings) {
    std::set<std::string, OrdinalLess> found;
    if (!StaysInside(folder)) return {};
    for (const Path& searched : SearchedFolders())
        for (const Path& file : Files::List(searched / folder)) {
            std::string name = file.filename();
            const auto ending = std::ranges::find_if(endings, [&](auto e) { return name.ends_with(e); });
            if (ending != endings.end()) found.insert(name.substr(0, name.size() - ending->size()));
        }
    std::vector<std::string> paths;
    paths.reserve(found.size());
    for (const std::string& name : found) paths.push_back((Path(folder) / name).string());
    return paths;
}

std::vector<std::vector<Path>> Resources::Folders(std::string_view folder) {
    std::map<std::string, std::vector<Path>, OrdinalLess> found;
    if (!StaysInside(folder)) return {};
    for (const Path& searched : SearchedFolders())
        for (const Path& subfolder : Files::Folders(searched / folder))
            found[subfolder.filename()].push_back(subfolder);
    std::vector<std::vector<Path>> folders;
    folders.reserve(found.size());
    for (auto& [name, places] : found) folders.push_back(std::move(places));
    return folders;
}

Path Resources::Folder() {
    const std::vector<Path> folders = SearchedFolders();
    return folders.empty() ? Path() : folders.front();
}

void Resources::SetFolders(std::vector<Path> folders) {
    std::lock_guard lock(Shared().guard);
    Shared().folders = folders.empty() ? DefaultFolders() : std::move(folders);
    Shared().missing.clear();
}

}  // namespace tovrik
