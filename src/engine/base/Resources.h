// What ships with the game, read by path without ending: Resources::Find("Audio/MenuMusic"). A file in `assets/` wins
// over the generated one of the same path. A missing resource gives none and is logged once.
#pragma once
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Files.h"

namespace tovrik {

class Resources {
public:
    // The first file of this path with one of the endings, such as {".png", ".jpg"}.
    static std::optional<Path> Find(std::string_view path, std::initializer_list<std::string_view> endings);
    // The others behind it: where the first proves broken, the next one serves.
    static std::vector<Path> FindAll(std::string_view path, std::initializer_list<std::string_view> endings);
    static std::optional<std::string> Text(std::string_view path);  // .json, .txt
    static std::optional<ByteList> Bytes(std::string_view path, std::initializer_list<std::string_view> endings);
    // All files with one of the endings in a folder, as paths without ending, in ordinal order of their names.
    static std::vector<std::string> All(std::string_view folder, std::initializer_list<std::string_view> endings);

    // Direct subfolders of a folder, in ordinal order of their names; those of one name together, as they are searched.
    static std::vector<std::vector<Path>> Folders(std::string_view folder);

    static Path Folder();                               // of the files that ship with the game
    static void SetFolders(std::vector<Path> folders);  // searched in this order; none: the default ones
};

}  // namespace tovrik
