// The tab on which the lobby's pack browser opens, as the server wishes.
#pragma once
#include <string>
#include <string_view>

#include "core/switches/SwitchText.h"

namespace tovrik {

class BrowserTabs {
public:
    static constexpr std::string_view PcColumnKey = "browser_tab_pc", PcCamelKey = "browserTabPc";
    static constexpr std::string_view MobileColumnKey = "browser_tab_mobile", MobileCamelKey = "browserTabMobile";

    // What a tab may be called: one of these, or the prefix and the slug of a category.
    static constexpr std::string_view Popular = "popular", Recent = "recent", Daily = "daily", Voicy = "voicy",
                                      Creators = "creators", CategoryPrefix = "cat:";

    static const std::string& Pc() { return pc; }
    static const std::string& Mobile() { return mobile; }
    static std::string Opening();
    static std::string CategorySlug(std::string_view tab);  // empty for a tab that names no category

    static std::string Clean(std::string_view raw) { return ParseSwitchName(raw); }
    static void Apply(std::string_view rawPc, std::string_view rawMobile);
    static void ForceForTesting(std::string_view rawPc, std::string_view rawMobile) { Apply(rawPc, rawMobile); }
    static void ResetState() { Apply("", ""); }

private:
    static inline std::string pc, mobile;
};

}  // namespace tovrik
