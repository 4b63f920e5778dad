// Installs the room service at launch: the online one with its voice chat, or one that plays on this device alone.
#pragma once
#include <string_view>

namespace tovrik {

class NetworkInstaller {
public:
    static constexpr std::string_view EnabledKey = "tovrik.network.online";  // 1, the default: the online service

    static bool Enabled();
    static void SetEnabled(bool on);
    static void Install();
};

}  // namespace tovrik
