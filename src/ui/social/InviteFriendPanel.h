// InviteFriendPanel: on desktops, players invite one of the platform's friends who has never played, and earn a skin
// once that friend joins in. One invitation at a time; it can be withdrawn.
#pragma once
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "networking/FriendService.h"
#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

class Button;
class InputField;
class Label;

class InviteFriendPanel final : public OverlayPanel<InviteFriendPanel> {
public:
    static constexpr int SortingOrder = 29750;
    static constexpr double ChatDelaySeconds = 3;  // to read what to do in the chat
    InviteFriendPanel() : OverlayPanel({.order = SortingOrder, .window = {760, 740}}) {}
    static void Open() { Show(); }

private:
    void Build() override;
    void ShowTexts() override { Refresh(); }
    void Opened() override;
    void Closed() override { Stop(chat); }
    void Refresh();

    void ListFriends();
    void Search(const std::string& text);
    void Pick(std::size_t place);
    void FillRow(std::size_t place);
    void PaintRow(std::size_t place) const;
    std::string NameOf(const std::string& friendId) const;

    void Invite();
    void Share(const PlatformFriend& invited);
    Routine<> OpenChat(std::string friendId, std::string name);
    void AskToCancel();
    void CancelInvite();
    template <class F> auto Ask(F show);
    void Tell(std::string key, std::string name = "");

    static constexpr std::size_t Nobody = std::size_t(-1);
    struct Row {
        std::string searched;  // the name as searches compare it
        Rect* rect;
        Label* name = nullptr;  // once it has been in sight
    };
    std::vector<PlatformFriend> friends;  // as they were when the panel opened
    std::vector<Row> rows;
    std::size_t picked = Nobody;
    struct Told {
        std::string key, name;
    };
    Told told;               // the last answer, in place of the usual message
    bool isSharing = false;  // the invitation is out, and the player reads how to send the message
    bool isAsking = false;   // until the backend answers, even if the panel closes meanwhile
    Ref<Task> chat;

    Label* message = nullptr;
    InputField* search = nullptr;
    Rect *window = nullptr, *list = nullptr;
    Button* confirm = nullptr;
};

}  // namespace tovrik
