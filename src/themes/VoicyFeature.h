// The server's switch of the outside sound service, and whether its tab opens first in the pack browser.
#pragma once
#include "core/switches/ServerSwitch.h"

namespace tovrik {

class VoicyFeature : public ServerSwitch<VoicyFeature> {
public:
    static constexpr std::string_view ColumnKey = "active_voicy", CamelKey = "activeVoicy";
    static constexpr std::string_view FirstTabColumnKey = "voicy_first_tab", FirstTabCamelKey = "voicyFirstTab";

    static bool Enabled() { return isOn; }
    static bool FirstTab() { return firstTab; }

    static void Apply(bool on);
    static void ApplyFirstTab(bool isFirst) { firstTab = isFirst; }
    static void ResetState();

private:
    static inline bool firstTab = false;
};

}  // namespace tovrik
