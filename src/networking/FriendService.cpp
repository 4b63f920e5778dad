#include "networking/FriendService.h"

#include "engine/base/Text.h"

namespace tovrik {

std::vector<PlatformFriend> FriendServices::ListFriends() {
    return Available() ? installed->ListFriends() : std::vector<PlatformFriend>{};
}
std::vector<FriendPresence> FriendServices::ListPresence() {
    return Available() ? installed->ListPresence() : std::vector<FriendPresence>{};
}
std::vector<PlatformFriend> FriendServices::ListRecentPlayers() {
    return Available() ? installed->ListRecentPlayers() : std::vector<PlatformFriend>{};
}
bool FriendServices::CanOpenChat() { return Available() && installed->CanOpenChat(); }
bool FriendServices::OpenChatWith(const std::string& platformId) {
    return CanOpenChat() && installed->OpenChatWith(platformId);
}
bool FriendServices::IsFriend(const std::string& platformId) {
    return Available() && !platformId.empty() && installed->IsFriend(platformId);
}
bool FriendServices::CanIdentify(const std::string& platformId) {
    return Available() && !platformId.empty() && installed->CanIdentify(platformId);
}
void FriendServices::PublishPresence(FriendState state, const std::string& joinCode) {
    if (Available()) installed->PublishPresence(state, joinCode);
}
void FriendServices::ClearPresence() {
    if (Available()) installed->ClearPresence();
}
void FriendServices::NotePlayedWith(const std::string& platformId) {
    if (Available() && !platformId.empty()) installed->NotePlayedWith(platformId);
}
bool FriendServices::OpenAddFriend(const std::string& platformId) {
    return CanOpenChat() && !platformId.empty() && installed->OpenAddFriend(platformId);
}

bool FriendPresenceOrder::operator()(const FriendPresence& a, const FriendPresence& b) const {
    if (a.CanJoin() != b.CanJoin()) return a.CanJoin();
    if (a.state != b.state) return a.state < b.state;
    return CompareNames(a.name, b.name) < 0;
}

}  // namespace tovrik
