#include "networking/online/CodeLetters.h"

#include "engine/base/SeededRandom.h"

namespace tovrik {

char CodeLetters::AnyOf(std::string_view letters) {
    return letters[static_cast<std::size_t>(Chance::Range(0, static_cast<int>(letters.size())))];
}

}  // namespace tovrik
