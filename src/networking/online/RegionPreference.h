// Where the player wants to play: in one region of the online service, or wherever the connection is best. Also the
// letters that stand for regions at the front of invitation codes.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace tovrik {

class RegionPreference {
public:
    static constexpr std::string_view Key = "tovrik.region";

    struct Region {
        std::string_view code, name;  // the name where the player's language has none
    };
    static constexpr Region Regions[] = {
        {"", "Auto"},
        {"eu", "Europe"},
        {"us", "USA Est"},
        {"usw", "USA Ouest"},
        {"cae", "Canada Est"},
        {"sa", "Amerique du Sud"},
        {"asia", "Asie (Singapour)"},
        {"hk", "Hong Kong"},
        {"jp", "Japon"},
        {"kr", "Coree du Sud"},
        {"in", "Inde"},
        {"au", "Australie"},
        {"za", "Afrique du Sud"},
        {"tr", "Turquie"},
        {"uae", "Moyen-Orient"},
        {"ussc", "USA Centre-Sud"},
    };

    static std::vector<Region> Offered();  // automatic, and those that some relay of this deployment serves

    static std::string Saved();  // a region's code; empty: automatic, also where the chosen one is served no longer
    static void SetSaved(std::string_view code);
    static std::string NameOf(std::string_view code);  // to show
    static int IndexOf(std::string_view code);         // in Regions; 0 for one that isn't there

    // Of a region as the service names it, with or without a suffix such as "/2"; '\0' for one without a letter.
    static char LetterFor(std::string_view region);
    static std::string RegionForLetter(char letter);  // empty for none
};

}  // namespace tovrik
