// Whether the phone's sound goes to headphones or to its speaker. Nothing announces a change: it is polled.
#pragma once
#include <array>
#include <optional>

#include "engine/scene/Event.h"

namespace tovrik {

class HeadphoneRoute {
public:
    // Android's audio device types that only the player hears: wired headset, wired headphones, Bluetooth SCO and A2DP,
    // USB headset, hearing aid, BLE headset.
    static constexpr std::array HeadphoneTypes = {3, 4, 7, 8, 22, 23, 26};

    static std::optional<bool> Connected() { return connected; }  // none: unknown
    static bool OnSpeaker() { return connected == false; }
    static inline Event<> Changed;

    static void Poll();
    static std::optional<bool> Detect();

    // A route in place of the detected one, to try things out; taken at once.
    static std::optional<bool> Simulated() { return simulated; }
    static void SetSimulated(std::optional<bool> route);

    static void ResetState();

private:
    static inline std::optional<bool> connected, simulated;
};

}  // namespace tovrik
