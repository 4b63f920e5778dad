// Who the players of a room are. The relay may have proven it; otherwise their own word counts, and the host, who tells
// all the others, sees to it that nobody becomes somebody else. It also keeps in mind whom this room doesn't let in
// again.
#pragma once
#include <set>
#include <string>

#include "networking/online/PlayerIdentity.h"
#include "networking/online/RoomTables.h"

namespace tovrik {

class RoomIdentities {
public:
    using Body = std::span<const std::uint8_t>;
    RoomIdentities(INetworkService& service, const RoomLine& l, RoomSeats& s, RoomTables& t, const SeatedPlayer& self)
        : room(service), line(l), seats(s), tables(t), localPlayer(self) {}

    TovrikPlayerRef Meet(int token) const;  // somebody new at the table, as far as they are known by now
    void Announce();                        // who plays on this device
    void AnnounceLooks();                   // the same, if they have changed
    void TellSoon() { isNews = true; }      // everybody, as the host knows them, once this frame's messages are read
    void TellNews();
    void Receive(int sender, Body body);
    bool AreKnownToHost() const { return areKnownToHost; }  // all players, by what a guest was told last

    void Ban(const PlayerInfo& peer, const std::string& announcedId);
    bool IsBanned(const std::string& id) const { return banned.contains(id); }
    void ForgetBans() { banned.clear(); }

private:
    void ReceiveTable(BinaryReader& in);
    void Apply(int token, const PlayerIdentity& identity);
    std::string VouchedId(int token, const std::string& claimed) const;
    void Rekey(int rank, const std::string& stableId);
    void RemoveGhosts(const TovrikPlayerRef& of, const std::string& stableId);

    INetworkService& room;
    const RoomLine& line;
    RoomSeats& seats;
    RoomTables& tables;
    const SeatedPlayer& localPlayer;
    bool isNews = false, areKnownToHost = true;
    std::set<std::string> banned;  // tokens of connections, and ids
};

}  // namespace tovrik
