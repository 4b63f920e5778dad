#include "gameplay/DevPlayerNames.h"

#include <array>

#include "engine/base/Numbers.h"

namespace tovrik {

std::string DevPlayerNames::At(int index) {
    constexpr std::array names{"Bibou",   "Krank", "Miaoulette", "Zouzou", "Toffu",
                               "Ratchou", "Pixou", "Wamba",      "Nono",   "Zbeul"};
    return names[static_cast<std::size_t>(WrapIndex(index, static_cast<int>(names.size())))];
}

}  // namespace tovrik
