// The texts of each language by key, read from "texts/CODE.json" among the game's assets, off the main thread.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/scene/Callback.h"

namespace tovrik {

class Json;

class StringTable {
public:
    explicit StringTable(const Json& texts);  // an object of texts by key; anything else in it is left out
    const std::string* Find(std::string_view key) const {
        const auto found = texts.find(key);
        return found == texts.end() ? nullptr : &found->second;
    }
    // Each letter that is drawn for any of its texts, the most frequent first.
    std::string Letters() const;

private:
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    std::unordered_map<std::string, std::string, Hash, std::equal_to<>> texts;
};
using StringTableRef = std::shared_ptr<const StringTable>;

class StringTables {
public:
    static constexpr std::string_view Folder = "texts";
    static std::string PathOf(const std::string& code) { return std::string(Folder) + "/" + code; }

    // `done` gets the table, or none when it can't be read: before this returns when the table is here already or no
    // world runs frames, else in a later frame. Once one table has come the others follow by themselves, so that a
    // change of language shows its texts at once.
    static void Load(const std::string& code, Callback<void(StringTableRef)> done);
    static bool LoadNow(const std::string& code);  // reads it here and keeps it: for tests

    static void ResetState();
};

}  // namespace tovrik
