// The platform's friends and what their games say about themselves. Phones have no such service: everything then
// answers "no" or an empty list.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "networking/ServiceHolder.h"

namespace tovrik {

struct PlatformFriend {
    std::string id, name;
    bool inGame = false;  // plays this game right now
    bool operator==(const PlatformFriend&) const = default;
};

enum class FriendState : std::uint8_t { InLobby = 0, InGame = 1, Playing = 2, Online = 3, Offline = 4 };

struct FriendPresence {
    std::string id, name;
    FriendState state = FriendState::Offline;
    std::string joinCode;  // a room the friend offers to join
    bool CanJoin() const { return !joinCode.empty(); }
};

class IFriendService : public HeldService<IFriendService> {
public:
    virtual bool IsAvailable() const = 0;
    virtual bool IsFriend(const std::string& platformId) = 0;
    virtual bool CanIdentify(const std::string& platformId) = 0;
    virtual std::vector<PlatformFriend> ListFriends() = 0;
    virtual bool CanOpenChat() const = 0;
    virtual bool OpenChatWith(const std::string& platformId) = 0;
    virtual std::vector<FriendPresence> ListPresence() = 0;
    virtual void PublishPresence(FriendState state, const std::string& joinCode) = 0;
    virtual void ClearPresence() = 0;
    virtual void NotePlayedWith(const std::string& platformId) = 0;
    virtual std::vector<PlatformFriend> ListRecentPlayers() = 0;
    virtual bool OpenAddFriend(const std::string& platformId) = 0;
};

class FriendServices : public ServiceHolder<IFriendService> {
public:
    static std::vector<PlatformFriend> ListFriends();
    static std::vector<FriendPresence> ListPresence();
    static std::vector<PlatformFriend> ListRecentPlayers();
    static bool CanOpenChat();
    static bool OpenChatWith(const std::string& platformId);
    static bool IsFriend(const std::string& platformId);
    static bool CanIdentify(const std::string& platformId);
    static void PublishPresence(FriendState state, const std::string& joinCode);
    static void ClearPresence();
    static void NotePlayedWith(const std::string& platformId);
    static bool OpenAddFriend(const std::string& platformId);
};

// Whom one can join first, then by state, then by name.
struct FriendPresenceOrder {
    bool operator()(const FriendPresence& a, const FriendPresence& b) const;
};

}  // namespace tovrik
