// One setting held in memory, written through, and announced when it changes.
#pragma once
#include <algorithm>
#include <string>
#include <vector>

#include "engine/base/Settings.h"
#include "engine/scene/Event.h"

namespace tovrik {

template <class T> class StoredValue {
public:
    StoredValue(std::string key, T fallback) : key(std::move(key)), fallback(fallback), value(fallback) {}

    Event<> Changed;

    const T& Get() {
        if (!isLoaded) {
            isLoaded = true;
            value = Read();
        }
        return value;
    }
    // Raises Changed and saves only when the value differs.
    bool Set(const T& next) {
        if (Get() == next) return false;
        value = next;
        Write();
        Settings::Save();
        Changed.Raise();
        return true;
    }
    bool IsStored() const { return Settings::Has(key); }
    void Forget() { isLoaded = false; }  // the next Get reads the store again
    const std::string& Key() const { return key; }

private:
    T Read() const {
        if constexpr (std::is_same_v<T, bool>)
            return Settings::GetBool(key, fallback);
        else if constexpr (std::is_same_v<T, int>)
            return Settings::GetInt(key, fallback);
        else if constexpr (std::is_same_v<T, float>)
            return Settings::GetFloat(key, fallback);
        else
            return Settings::GetText(key, fallback);
    }
    void Write() const {
        if constexpr (std::is_same_v<T, bool>)
            Settings::SetBool(key, value);
        else if constexpr (std::is_same_v<T, int>)
            Settings::SetInt(key, value);
        else if constexpr (std::is_same_v<T, float>)
            Settings::SetFloat(key, value);
        else
            Settings::SetText(key, value);
    }
    std::string key;
    T fallback, value;
    bool isLoaded = false;
};

}  // namespace tovrik
