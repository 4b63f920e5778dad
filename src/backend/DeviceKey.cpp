#include "backend/DeviceKey.h"

#include <algorithm>
#include <exception>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"

namespace tovrik {

namespace {

constexpr std::string_view SharedAndroidId = "9774d56d682e549c";

template <class F> std::string ReadOr(const char* failure, const F& read) {
    try {
        return read();
    } catch (const std::exception& error) {
        Log::Warning(std::string(failure) + error.what());
        return {};
    }
}

}  // namespace

std::string DeviceKey::Value() {
    if (value) return *value;
    if (!Source) return {};
    value = ReadOr("[Compte] Cle d'appareil illisible : ", Source);
    return *value;
}

void DeviceKey::ResetState() {
    Source = nullptr;
    value.reset();
}

std::string DeviceKeySource::Read() {
    const std::string id = ReadAndroidId();
    return id.empty() ? id : "android:" + id;
}

std::string DeviceKeySource::ReadAndroidId() {
    const std::string id = ReadOr("[Compte] ANDROID_ID illisible : ", [] { return Device().Id(); });
    return id == SharedAndroidId ? std::string() : id;
}

std::string DeviceCountry::Read() {
    const std::string country = ReadNative();
    return IsIso(country) ? ToUpper(country) : std::string();
}

std::string DeviceCountry::ReadNative() {
    return ReadOr("[Compte] Pays de l'appareil illisible : ", [] { return Device().Country(); });
}

bool DeviceCountry::IsIso(std::string_view text) {
    const std::u32string letters = ToLetters(text);
    return letters.size() == 2 && std::ranges::all_of(letters, IsLetter);
}

}  // namespace tovrik
