#include "networking/online/NetworkedMatch.h"

#include <stdexcept>

namespace tovrik {

int NetworkedMatch::RoundCount() const {
    const int count = Read(NetRoundCount);
    return count > 0 ? count : UsualRoundCount;
}

std::int32_t NetworkedMatch::Read(Word word) const {
    if (!IsReady()) throw std::logic_error("the match has no word " + std::to_string(word) + " yet, or no longer");
    return runner->Match()->at(word);
}

void NetworkedMatch::Write(Word word, std::int32_t value) {
    if (HasAuthority()) runner->WriteMatch(word, value);
}

}  // namespace tovrik
