#include "gameplay/DevPlayerNames.h"

#include <array>

namespace tovrik {

std::string DevPlayerNames::At(int index) {
    constexpr std::array names{"Bibou",   "Krank", "Miaoulette", "Zouzou", "Toffu",
                               "Ratchou", "Pixou", "Wamba",      "Nono",   "Zbeul"};
    constexpr int count = static_cast<int>(names.size());
    return names[static_cast<std::size_t>((index % count + count) % count)];
}

}  // namespace tovrik
