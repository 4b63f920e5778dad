// Any bytes as the record of a sound that the host lends.
#include "core/lent/LentSounds.h"

#include "engine/base/SharedPicture.h"
#include "tests/FakeNetwork.h"
#include "tests/fuzz/Fuzz.h"

namespace tovrik {

void Try(std::span<const std::uint8_t> input) {
    const FakeNetwork::Installed network;
    network->isHost = false;
    network->sessionName = "FAAAA";  // a desktop's table
    std::string id;
    const Subscription heard = LentSounds::Changed.On([&] { id = "?"; });
    LentSounds::Accept(input);
    Demand(LentSounds::Count() == (id.empty() ? 0 : 1), "each accepted record is told");
    LentSounds::ResetState();
}

}  // namespace tovrik
