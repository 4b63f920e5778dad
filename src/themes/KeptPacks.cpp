#include "themes/KeptPacks.h"

#include <algorithm>
#include <unordered_map>

#include "engine/base/Workers.h"
#include "themes/FolderThemeSource.h"
#include "themes/ThemeManifest.h"

namespace tovrik {

namespace {

using NamedFiles = std::vector<NamedFile>;

struct Kept {
    SoundThemeRef theme;
    FileStamp folder, manifest;
    std::shared_ptr<const NamedFiles> files;  // a worker reads them, too
    int look = 0;                             // the last one that asked for it

    bool IsStill(const Kept& now) const {
        return folder == now.folder && manifest == now.manifest &&
               std::ranges::none_of(theme->Sounds(), [](const auto& sound) { return sound->HasFailed(); });
    }
};

std::unordered_map<std::string, Kept> kept;  // by folder
int look = 0;

// What the worker is to compare, and the folders in which it has found another file.
std::vector<std::pair<Path, std::shared_ptr<const NamedFiles>>> unread;
WorkerTask<std::vector<Path>> closerLook;

}  // namespace

void KeptPacks::BeginLook() {
    HaveChanged();
    ++look;
}

void KeptPacks::EndLook() {
    std::erase_if(kept, [](const auto& entry) { return entry.second.look != look; });
    if (unread.empty()) return;
    closerLook = WorkerTask<std::vector<Path>>::Run([packs = std::exchange(unread, {})] {
        std::vector<Path> changed;
        for (const auto& [folder, files] : packs)
            if (!std::ranges::all_of(*files, [&](const NamedFile& file) { return file.IsStillIn(folder); }))
                changed.push_back(folder);
        return changed;
    });
}

SoundThemeRef KeptPacks::Read(const Path& folder, const std::vector<Path>& places) {
    // Before the pack is read: what changes meanwhile is noticed by the next look.
    Kept now{.folder = FileStamp::Of(folder), .manifest = FileStamp::Of(folder / ThemeManifest::FileName)};
    Kept& known = kept[folder.native()];
    if (known.theme && known.IsStill(now)) {
        if (std::exchange(known.look, look) != look) unread.emplace_back(folder, known.files);
        return known.theme;
    }
    NamedFiles files;
    now.theme = FolderThemeSource::LoadTheme(folder, &files, places);
    now.files = std::make_shared<const NamedFiles>(std::move(files));
    now.look = look;
    known = std::move(now);
    return known.theme;
}

bool KeptPacks::HaveChanged() {
    if (!closerLook.IsDone()) return false;
    const std::vector<Path> changed = closerLook.HasFailed() ? std::vector<Path>() : closerLook.Take();
    closerLook = {};
    for (const Path& folder : changed) kept.erase(folder.native());
    return !changed.empty();
}

void KeptPacks::ResetState() {
    kept.clear();
    unread.clear();
    closerLook = {};
}

}  // namespace tovrik
