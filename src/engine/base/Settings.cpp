#include "engine/base/Settings.h"

#include <atomic>
#include <map>
#include <mutex>
#include <optional>
#include <utility>
#include <variant>

#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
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
Path SecondCopy() { return Files::DataFolder() / "settings.copy.json"; }  // should the file be spoilt

// The disk can take many frames, so a worker writes. Only the newest text is worth it.
class Writer {
public:
    void Write(std::string text) {
        std::unique_lock lock(guard);
        const bool isExpected = next.has_value();
        next = {File(), SecondCopy(), std::move(text)};
        lock.unlock();
        if (!isExpected) Workers::Post([this] { Finish(); });
    }

    // True when all was written. Whoever comes first writes: the workers may be busy for long.
    bool Finish() {
        std::lock_guard lock(disk);
        while (const std::optional<Job> job = Take()) {
            hasFailed = !Files::Replace(job->file, job->text);
            if (hasFailed) Log::Warning("[Settings] Could not be written to " + job->file.string());
            if (!hasFailed) Files::Replace(job->copy, job->text);
        }
        return !hasFailed;
    }

    bool HasFailed() const { return hasFailed; }

private:
    struct Job {
        Path file, copy;
        std::string text;
    };

    std::optional<Job> Take() {
        std::lock_guard lock(guard);
        return std::exchange(next, std::nullopt);
    }

    std::mutex guard, disk;  // of `next`; of whoever writes
    std::optional<Job> next;
    std::atomic<bool> hasFailed = false;
};
Writer writer;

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
        if (float number = 0; value.kind == Json::Kind::Real && ReadJson(value, number)) store.values[key] = number;
        if (int number = 0; value.kind == Json::Kind::Integer && ReadJson(value, number)) store.values[key] = number;
    }
    return true;
}

Store& Loaded() {
    if (store.isLoaded) return store;
    store = {.isLoaded = true};
    Files::DeleteHalfWritten(Files::DataFolder());
    if (Load(File())) return store;
    if (Load(SecondCopy())) {
        Log::Warning("[Settings] Read from their second copy");
        store.isChanged = true;  // or the spoilt ones would lie there until something else is stored
        Settings::Save();
    }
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

void Settings::Save() {
    if (!store.isChanged && !writer.HasFailed()) return;
    Json json = Json::Object();
    json.fields.reserve(Loaded().values.size());
    for (const auto& [key, value] : store.values)
        json.fields.emplace_back(key, std::visit([](const auto& v) { return Json(v); }, value));
    store.isChanged = false;
    writer.Write(json.Write());
}

bool Settings::Flush() {
    Save();
    return writer.Finish();
}

void Settings::Reload() {
    writer.Finish();
    store = {};
}

}  // namespace tovrik
