// The countries' flags, by their paths among the resources. Each is a picture named after the country's two letters.
#pragma once
#include <string>
#include <string_view>

namespace tovrik {

class CountryFlags {
public:
    static constexpr const char *Folder = "Flags", *FallbackName = "unknown";

    static std::string For(std::string_view code);  // "FR", " fr"; empty when there is none
    static std::string Fallback();                  // a neutral flag, or empty
    static void ForgetCache();                      // the folder is looked through once
};

}  // namespace tovrik
