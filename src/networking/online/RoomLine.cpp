#include "networking/online/RoomLine.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Log.h"

namespace tovrik {

const PlayerInfo* RoomLine::Find(int player) const {
    const auto found = std::ranges::find(runner->Players(), player, &PlayerInfo::id);
    return found == runner->Players().end() ? nullptr : &*found;
}

void RoomLine::Broadcast(const MessageKey& key, Body body, int except) const {
    std::vector<int> receivers;
    for (const PlayerInfo& peer : runner->Players())
        if (peer.id != runner->LocalPlayer() && peer.id != except) receivers.push_back(peer.id);
    if (!receivers.empty()) {
        runner->SendTo(receivers, key, body);
        return;
    }
    const int expected = 1 + (seats.RankOf(except) >= 0 ? 1 : 0);
    if (seats.Count() > expected)
        Log::Warning(Format("[Reseau] Diffusion de {0} octets ecrite a personne ", body.size()) +
                     Format("alors que le roster porte {0} joueurs : ", seats.Count()) +
                     "ActivePlayers est vide ou ne contient que nous.");
}

}  // namespace tovrik
