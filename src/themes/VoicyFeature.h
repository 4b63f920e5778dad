// The server's switch of the outside sound service, and whether its tab opens first in the pack browser.
#pragma once
#include <string_view>

#include "engine/scene/Event.h"

namespace tovrik {

class VoicyFeature {
public:
    static constexpr std::string_view ColumnKey = "active_voicy", CamelKey = "activeVoicy";
    static constexpr std::string_view FirstTabColumnKey = "voicy_first_tab", FirstTabCamelKey = "voicyFirstTab";

    static bool Enabled() { return enabled; }
    static bool FirstTab() { return firstTab; }
    static inline Event<> Changed;  // of Enabled

    static bool Parse(std::string_view raw);
    static void Apply(bool isOn);
    static void ApplyFirstTab(bool isFirst) { firstTab = isFirst; }
    static void ForceForTesting(bool isOn) { Apply(isOn); }
    static void ResetState();

private:
    static inline bool enabled = false, firstTab = false;
};

}  // namespace tovrik
