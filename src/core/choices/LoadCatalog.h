// Reads a catalogue that ships with the game.
#pragma once
#include <memory>
#include <string>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Resources.h"

namespace tovrik {

// None when it is missing or broken, which is logged.
template <class T> std::shared_ptr<const T> LoadCatalog(const std::string& path) {
    const std::optional<std::string> text = Resources::Text(path);
    if (!text) return nullptr;
    std::string error;
    if (auto read = FromJsonText<T>(*text, &error)) return std::make_shared<const T>(*std::move(read));
    Log::Error("[Contenu] Catalogue '" + path + "' illisible : " + error);
    return nullptr;
}

}  // namespace tovrik
