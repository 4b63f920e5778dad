/*
 * Finds a design by its exact name in a fixed table of functions and calls only the one that
 * matches. A new character needs a row here, or asking for it throws std::invalid_argument.
 */
#include "CharacterDesign.h"

#include <stdexcept>

namespace tovrik {

CharacterDesign DesignCharacter(std::string_view name) {
    constexpr std::pair<std::string_view, CharacterDesign (*)()> designs[] = {
        {"Ziggy", DesignZiggy}, {"Tilda", DesignTilda},     {"Merlo", DesignMerlo},  {"Bruno", DesignBruno},
        {"Fenna", DesignFenna}, {"Momo", DesignMomo},       {"Pingo", DesignPingo},  {"Rexi", DesignRexi},
        {"Volto", DesignVolto}, {"Gourdon", DesignGourdon}, {"Stella", DesignStella}};
    for (const auto& [known, design] : designs)
        if (known == name) return design();
    throw std::invalid_argument("There is no character named " + std::string(name));
}

}  // namespace tovrik
