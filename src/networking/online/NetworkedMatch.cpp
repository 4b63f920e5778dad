#include "networking/online/NetworkedMatch.h"

#include <stdexcept>

namespace tovrik {

int NetworkedMatch::RoundCount() const {
    const int count = Read(NetRoundCount);
    return count > 0 ? count : UsualRoundCount;
}

std::int32_t NetworkedMatch::Read(Word word) const {
    constexpr const char* names[] = {
        "NetRound",          "NetPhase",        "NetCurrentPlayerIndex",  "NetSeed",
        "NetFullSaturation", "NetFullAutotune", "NetHalloween",           "NetSoundHash",
        "NetRoundCount",     "NetWheelEnabled", "NetSoundWhileRecording", "NetShuffleOrder"};
    if (!IsReady()) throw std::logic_error(std::string("There is no match to read ") + names[word] + " from");
    return runner->Match()->at(word);
}

void NetworkedMatch::Write(Word word, std::int32_t value) {
    if (HasAuthority()) runner->WriteMatch(word, value);
}

}  // namespace tovrik
