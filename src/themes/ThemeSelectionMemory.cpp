#include "themes/ThemeSelectionMemory.h"

#include <algorithm>

#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "themes/ThemeCatalog.h"

namespace tovrik {

namespace {

void AddOnce(std::vector<std::string>& ids, std::string id) {
    if (!id.empty() && std::ranges::find(ids, id) == ids.end()) ids.push_back(std::move(id));
}

}  // namespace

std::string ThemeSelectionMemory::Bare(const std::string& entry) { return entry.substr(0, entry.find('|')); }

void ThemeSelectionMemory::Remember(const std::vector<std::string>& entries) {
    std::vector<std::string> ids;
    for (const std::string& entry : entries) AddOnce(ids, Bare(entry));
    Settings::SetText(Key, Join(ids, std::string(1, Separator)));
    Settings::Save();
}

std::vector<std::string> ThemeSelectionMemory::Recall() {
    std::vector<std::string> ids;
    for (const std::string& id : Split(Settings::GetText(Key), Separator))
        if (ThemeCatalog::Find(id)) AddOnce(ids, id);
    return ids;
}

}  // namespace tovrik
