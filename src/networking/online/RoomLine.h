// What the devices of a room say to each other: guests speak to the host, the host to everyone. Each session has a
// runner of its own, and this speaks through the one that serves now.
#pragma once
#include <memory>
#include <span>

#include "engine/net/Runner.h"
#include "networking/online/RoomSeats.h"

namespace tovrik {

// What a message is about tells its key.
constexpr MessageKey ChannelKey(std::int32_t channel) { return {0x5456524B, channel, 0, 0}; }
struct Channels {
    static constexpr MessageKey Takes = ChannelKey(0), Themes = ChannelKey(1), Readiness = ChannelKey(2),
                                Simulated = ChannelKey(3), Identities = ChannelKey(4), Wheel = ChannelKey(5),
                                Rules = ChannelKey(6), Scores = ChannelKey(7), Sounds = ChannelKey(8),
                                Replay = ChannelKey(9), Moderation = ChannelKey(10), Teams = ChannelKey(11),
                                Loans = ChannelKey(12);
};

class RoomLine {
public:
    using Body = std::span<const std::uint8_t>;
    RoomLine(const std::shared_ptr<Runner>& current, const RoomSeats& table) : runner(current), seats(table) {}

    bool IsHost() const { return runner && runner->IsHost(); }
    bool IsInSession() const { return runner && runner->IsRunning() && runner->LocalPlayer() >= 0; }
    bool IsActingHost() const { return IsInSession() && runner->IsHost(); }
    Runner* operator->() const { return runner.get(); }  // for whoever knows that there is one
    const PlayerInfo* Find(int player) const;  // as the relay knows it
    void SendToHost(const MessageKey& key, Body body) const { runner->SendToHost(key, body); }
    void SendTo(int player, const MessageKey& key, Body body) const { runner->SendTo({&player, 1}, key, body); }
    // To everyone but this device and `except`
    void Broadcast(const MessageKey& key, Body body, int except = RoomSeats::Nobody) const;

private:
    const std::shared_ptr<Runner>& runner;
    const RoomSeats& seats;
};

}  // namespace tovrik
