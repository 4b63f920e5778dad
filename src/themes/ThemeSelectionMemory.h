// The packs that the host chose last, offered again in the next lobby.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace tovrik {

class ThemeSelectionMemory {
public:
    static constexpr std::string_view Key = "tovrik.themes.lastSelection";
    static constexpr char Separator = '\n';

    static void Remember(const std::vector<std::string>& entries);  // of the lobby's selection
    static std::string Bare(const std::string& entry);              // the pack id of one
    static std::vector<std::string> Recall();                       // pack ids that still exist, in order
};

}  // namespace tovrik
