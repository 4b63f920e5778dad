#include "engine/base/Settings.h"

#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <utility>
#include <variant>

#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Workers.h"

namespace tovrik {

namespace {

using Value = std::variant<int, float, std::string>;

struct Store {
    std::map<std::string, Value, std::less<>> values;
    bool isLoaded = false, isChanged = false;
};
Store store;

Path File() { return Files::DataFolder() / "settings.json"; }

// Save must not make a frame wait for the disk. So the file itself is replaced at once but not flushed, and a worker
// writes a second copy that is: should a power cut spoil the first, the second is there.
Path SecondCopy() { return Files::DataFolder() / "settings.copy.json"; }

struct CopyToWrite {
    Path file;
    std::string text;
};
std::mutex copyGuard;
std::optional<CopyToWrite> waitingCopy;  // only the newest is worth writing
bool isCopying = false;

void WriteCopies() {
    while (true) {
        CopyToWrite copy;
        {
            std::lock_guard lock(copyGuard);
            isCopying = waitingCopy.has_value();
            if (!isCopying) return;
            copy = *std::exchange(waitingCopy, std::nullopt);
        }
        Files::Replace(copy.file, copy.text);
    }
}

void PostCopy(std::string text) {
    std::lock_guard lock(copyGuard);
    waitingCopy = {SecondCopy(), std::move(text)};
    if (!std::exchange(isCopying, true)) Workers::Post(WriteCopies);
}

bool Load(const Path& file) {
    const std::optional<std::string> text = Files::ReadText(file);
    if (!text) return false;
    std::string fault;
    const std::optional<Json> json = Json::Parse(*text, &fault);
    if (!json || json->kind != Json::Kind::Object) {
        Log::Warning("[Settings] " + file.filename().string() + " is broken: " + (json ? "not a record" : fault));
        return false;
    }
    for (const auto& [key, value] : json->fields) {
        if (value.kind == Json::Kind::Text) store.values[key] = value.text;
        if (value.kind == Json::Kind::Real) store.values[key] = static_cast<float>(value.real);
        if (int number = 0; value.kind == Json::Kind::Integer && ReadJson(value, number)) store.values[key] = number;
    }
    return true;
}

Store& Loaded() {
    if (store.isLoaded) return store;
    store = {.isLoaded = true};
    if (Load(File())) return store;
    if (Load(SecondCopy())) Log::Warning("[Settings] Read from their second copy");
    return store;
}

void Set(std::string_view key, Value value) {
    Store& loaded = Loaded();
    const auto found = loaded.values.find(key);
    if (found != loaded.values.end() && found->second == value) return;
    loaded.isChanged = true;
    if (found != loaded.values.end())
        found->second = std::move(value);
    else
        loaded.values.emplace(key, std::move(value));
}

template <class T> const T* Find(std::string_view key) {
    const auto found = Loaded().values.find(key);
    return found == store.values.end() ? nullptr : std::get_if<T>(&found->second);
}

}  // namespace

int Settings::GetInt(std::string_view key, int fallback) {
    const int* value = Find<int>(key);
    return value ? *value : fallback;
}

float Settings::GetFloat(std::string_view key, float fallback) {
    const float* value = Find<float>(key);
    return value ? *value : fallback;
}

std::string Settings::GetText(std::string_view key, std::string_view fallback) {
    const std::string* value = Find<std::string>(key);
    return value ? *value : std::string(fallback);
}

void Settings::SetInt(std::string_view key, int value) { Set(key, value); }
void Settings::SetFloat(std::string_view key, float value) { Set(key, value); }
void Settings::SetText(std::string_view key, std::string_view value) { Set(key, std::string(value)); }

bool Settings::Has(std::string_view key) { return Loaded().values.contains(key); }

void Settings::Delete(std::string_view key) {
    Store& loaded = Loaded();
    if (const auto found = loaded.values.find(key); found != loaded.values.end()) {
        loaded.values.erase(found);
        loaded.isChanged = true;
    }
}

void Settings::DeleteAll() {
    Loaded().values.clear();
    store.isChanged = true;
}

bool Settings::Save() {
    if (!store.isChanged) return true;
    Json json = Json::Object();
    json.fields.reserve(store.values.size());
    for (const auto& [key, value] : store.values)
        json.fields.emplace_back(key, std::visit([](const auto& v) { return Json(v); }, value));
    std::string text = json.Write();
    const std::span bytes(reinterpret_cast<const std::uint8_t*>(text.data()), text.size());
    if (!Files::Replace(File(), bytes, Files::Access::Default, Files::Sync::None)) {
        Log::Warning("[Settings] Could not be written to " + File().string());
        return false;
    }
    store.isChanged = false;
    PostCopy(std::move(text));
    return true;
}

void Settings::Reload() { store = {}; }

}  // namespace tovrik
