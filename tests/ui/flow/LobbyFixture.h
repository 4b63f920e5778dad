// A room as the lobby sees it: tests say who is there and what they have told.
#pragma once
#include <map>
#include <set>

#include "networking/MatchState.h"
#include "tests/FakeMatchState.h"
#include "tests/ui/flow/FlowFixture.h"
#include "ui/flow/LobbyScreen.h"

namespace tovrik {

struct LobbyNetwork : FakeNetwork {
    tovrik::RoomMode mode = RoomMode::Classic;
    bool isPublic = true, lostConnection = false;
    std::vector<TeamSide> teams;
    std::vector<int> lacking;                              // ranks
    std::map<int, std::vector<std::string>> lackingPacks;  // by rank, for those who told
    std::set<int> silent;                                  // ranks that haven't told what they have
    std::optional<TableRules> rules;
    std::vector<std::int32_t> seeds;
    std::vector<std::string> selectedThemes;  // entries
    std::string removed;                      // names
    int reports = 0;
    NetworkStatus status = NetworkStatus::InLobby;

    LobbyNetwork() {
        sessionName = "ABCDE";
        roomCode = "EABCDE";
    }
    TovrikPlayerRef Seat(const std::string& name, bool isLocal = false) {
        players.push_back(std::make_shared<TovrikPlayer>("id-" + name, name, isLocal, players.empty()));
        if (mode == RoomMode::Versus) teams.push_back(players.size() % 2 ? TeamSide::Blue : TeamSide::Red);
        return players.back();
    }
    NetworkStatus Status() const override { return status; }
    tovrik::RoomMode RoomMode() const override { return mode; }
    int MinPlayers() const override { return mode == RoomMode::Versus ? 2 : 1; }
    int MaxPlayers() const override { return mode == RoomMode::Versus ? 4 : 5; }
    bool IsRoomPublic() const override { return isPublic; }
    bool LostConnection() const override { return lostConnection; }
    bool HasAnnouncedContent(int rank) const override { return !silent.contains(rank); }
    std::vector<int> PlayersMissingContent() const override { return lacking; }
    std::vector<std::string> MissingContentFor(int rank) const override {
        const auto told = lackingPacks.find(rank);
        return told == lackingPacks.end() ? std::vector<std::string>() : told->second;
    }
    const std::vector<TeamSide>& Teams() const override { return teams; }
    std::optional<TableRules> Rules() const override { return rules; }
    const std::vector<std::string>& SelectedThemes() const override { return selectedThemes; }
    void PublishTableRules(const TableRules& published) override { rules = published; }
    void PublishContentReady(const std::vector<std::string>&) override { ++reports; }
    void RequestStartGame(std::int32_t seed) override { seeds.push_back(seed); }
    void SetRoomVisible(bool isOpen) override {
        if (isHost) isPublic = isOpen;
    }
    void KickPlayer(int rank, bool ban) override {
        const TovrikPlayerRef player = players[std::size_t(rank)];
        removed += player->displayName + (ban ? "!" : "");
        players.erase(players.begin() + rank);
        PlayerLeft.Raise(player);
    }
};

struct LobbyFixture : FlowFixture {
    LobbyNetwork room;
    LobbyFixture() {
        NetworkServices::Set(&room);
        room.Seat("Ada", true);
    }
    void Open() {
        AddCanvas(world.scene, "Lobby")->node->Add<LobbyScreen>();
        Pass(0.5);
    }
    template <class T = Button> T* Shown(const char* name) {
        Node* found = world.FindNode(name);
        return found ? found->Find<T>(In::Children) : nullptr;
    }
    void Press(const char* name) {
        Button* button = Shown(name);
        ASSERT_TRUE(button) << name;
        FlowFixture::Press(button);
    }
    std::string Hint() { return Shown<Label>("Bubble")->Text(); }
    std::string NameOn(const char* row) { return world.FindNode(row)->Find<PlayerLobbyRowUI>()->seat.name->Text(); }
    void PressRemove(const char* row) {
        FlowFixture::Press(world.FindNode(row)->Find<PlayerLobbyRowUI>()->seat.remove);
    }
    std::string Roster() {  // as it is read from left to right
        std::string all;
        for (Node* item : world.FindNode("Roster")->Children())
            if (item->IsActive()) all += (all.empty() ? "" : " ") + item->name;
        return all;
    }
};

}  // namespace tovrik
