// What the system tells of this device: a key by which the backend finds its account again after a reinstallation, and
// its country.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace tovrik {

class DeviceKey {
public:
    static inline std::function<std::string()> Source;  // how it is read on this platform; none: there is no key

    static std::string Value();  // read once a run; empty when there is none
    static bool Available() { return !Value().empty(); }
    static void ResetState();

private:
    static inline std::optional<std::string> value;
};

struct DeviceKeySource {
    static std::string Read();           // "android:" and the device's id, or empty
    static std::string ReadAndroidId();  // empty, too, for the id that many faulty phones share
};

struct DeviceCountry {
    static std::string Read();  // two upper-case letters, or empty
    static std::string ReadNative();
    static bool IsIso(std::string_view text);  // exactly two letters
};

}  // namespace tovrik
