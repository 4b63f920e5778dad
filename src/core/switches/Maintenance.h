// The server's maintenance flags. While the one for this platform is up, a wall keeps players out.
#pragma once
#include <string_view>

#include "core/switches/SwitchText.h"
#include "engine/device/AppPlatform.h"
#include "engine/scene/Event.h"

namespace tovrik {

// Keeps one flag for phones and one for PCs, both down until an answer is applied, and lets the
// build's platform pick the one that counts here. Apply takes both at once, and the testing call
// goes through it with the other platform's flag unchanged.
class Maintenance {
public:
    static constexpr std::string_view MobileColumnKey = "maintenance_mobile", MobileCamelKey = "maintenanceMobile";
    static constexpr std::string_view PcColumnKey = "maintenance_pc", PcCamelKey = "maintenancePc";

    static bool Mobile() { return mobile; }
    static bool Pc() { return pc; }
    static bool ActiveHere() { return AppPlatform::IsMobile ? mobile : pc; }
    static inline Event<> Changed;  // of either flag

    static bool Parse(std::string_view raw) { return ParseSwitch(raw); }
    static void Apply(bool isMobileDown, bool isPcDown) {
        // A repeated answer stays silent. Both flags are stored before the event, so listeners
        // never see one new and one old.
        if (isMobileDown == mobile && isPcDown == pc) return;
        mobile = isMobileDown;
        pc = isPcDown;
        Changed.Raise();
    }
    static void ForceHereForTesting(bool isActive) {
        if (AppPlatform::IsMobile)
            Apply(isActive, pc);
        else
            Apply(mobile, isActive);
    }
    static void ResetState() {
        mobile = pc = false;
        Changed.Clear();
    }

private:
    static inline bool mobile = false, pc = false;
};

}  // namespace tovrik
