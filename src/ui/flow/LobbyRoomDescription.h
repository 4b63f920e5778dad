// The host's own words about the room, kept for its next rooms and told to everybody who looks for one. The backend may
// mask some of them, or refuse them all.
#pragma once
#include "networking/NetworkService.h"
#include "ui/flow/LobbyLayout.h"

namespace tovrik {

class LobbyRoomDescription final : public Component {
public:
    static constexpr std::string_view PrefKey = "tovrik.room.description";

    LobbyRoomDescription(InputField* field, Button* confirmButton) : field(field), confirmButton(confirmButton) {}
    void Initialise(INetworkService* room);

    static std::string Saved();
    static void SetSaved(const std::string& description);

private:
    struct Publication {
        std::string session, text;
        bool isPublic = false;
        bool operator==(const Publication&) const = default;
    };

    bool IsHost() const { return network && network->IsHost(); }
    void Publish();
    void Commit();
    void RefreshConfirm();
    void Replace(const std::string& sent, const std::string& kept);  // in the field, unless it was edited meanwhile

    // Answers may come when the lobby has been left: what is stored is put right all the same.
    static void OnMasked(Ref<LobbyRoomDescription> self, const Publication& sent, const std::string& kept);
    static void OnRefused(Ref<LobbyRoomDescription> self, const Publication& sent);

    INetworkService* network = nullptr;
    InputField* const field;
    Button* const confirmButton;
    Subscription visibilityChange;
    Publication published;  // the last one; without a session: none
};

}  // namespace tovrik
