// The pictures of the currency, of the shop's products and of the season's rewards, by their paths among the resources.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace tovrik {

class RokiBucksIcons {
public:
    static constexpr const char* ResourcePath = "RokiBucksIcons";

    struct IconEntry {
        std::string key, icon;
        template <class F> void Fields(F& f) {
            f("key", key);
            f("icon", icon);
        }
    };

    static const RokiBucksIcons* Instance();  // none when the game lacks it; looked for once
    static void ForgetCache();

    // Empty when there is none. Keys match whatever their case.
    static std::string Currency();
    static std::string Lookup(std::string_view key);
    static std::string For(std::string_view productId, std::string_view sharedKey = "");  // the second if not the first

    const std::vector<IconEntry>& Entries() const { return icons; }

    template <class F> void Fields(F& f) {
        f("currencyIcon", currencyIcon);
        f("icons", icons);
    }

private:
    std::string currencyIcon;
    std::vector<IconEntry> icons;
    static inline std::shared_ptr<const RokiBucksIcons> instance;
    static inline bool isLookedFor = false;
};

}  // namespace tovrik
