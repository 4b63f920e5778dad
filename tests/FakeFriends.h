// The platform's friends as the test sets them, and what the game told or asked the platform.
#pragma once
#include <string>
#include <vector>

#include "networking/FriendService.h"

namespace tovrik {

struct FakeFriends final : IFriendService {
    std::vector<PlatformFriend> friends, recent;
    std::vector<FriendPresence> presence;
    bool canOpenChat = true;

    std::vector<std::string> told;  // of the player's own presence: the state's number with the room's code
    std::string added, chat;        // whose pages were opened

    bool IsAvailable() const override { return true; }
    bool IsFriend(const std::string&) override { return true; }
    bool CanIdentify(const std::string& id) override { return id != "?"; }
    std::vector<PlatformFriend> ListFriends() override { return friends; }
    bool CanOpenChat() const override { return canOpenChat; }
    bool OpenChatWith(const std::string& id) override {
        chat = id;
        return true;
    }
    std::vector<FriendPresence> ListPresence() override { return presence; }
    void PublishPresence(FriendState state, const std::string& joinCode) override {
        told.push_back(std::to_string(static_cast<int>(state)) + joinCode);
    }
    void ClearPresence() override { told.emplace_back("cleared"); }
    void NotePlayedWith(const std::string&) override {}
    std::vector<PlatformFriend> ListRecentPlayers() override { return recent; }
    bool OpenAddFriend(const std::string& id) override {
        added = id;
        return true;
    }
};

}  // namespace tovrik
