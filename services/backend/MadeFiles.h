// Sounds, pictures and packs that are made on demand: each once, and one at a time. Whoever asked for them again and
// again would otherwise keep all processors busy.
#pragma once
#include <map>
#include <mutex>
#include <optional>
#include <string>

namespace tovrik::standin {

class MadeFiles {
public:
    // `recipe` is all that the file depends on; `make` gives none where there is no such file.
    template <class Make> std::optional<std::string> Get(const std::string& recipe, Make make) {
        const std::lock_guard lock(guard);
        if (const auto known = files.find(recipe); known != files.end()) return known->second;
        std::optional<std::string> file = make();
        if (file) files.emplace(recipe, *file);
        return file;
    }

private:
    std::mutex guard;
    std::map<std::string, std::string> files;
};

}  // namespace tovrik::standin
