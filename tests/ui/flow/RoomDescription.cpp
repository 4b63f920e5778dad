// The host's words about the room, as the backend takes, masks or refuses them.
#include "engine/interface/Interface.h"
#include "networking/RoomInfos.h"
#include "tests/FakeNetwork.h"
#include "tests/backend/BackendFixture.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/flow/LobbyRoomDescription.h"

namespace tovrik {

struct RoomDescription : BackendFixture {
    static constexpr const char* Operation = "Doriv.php?action=SetRoomInfo";
    Interface screen;
    FakeNetwork room;
    RoomTicket ticket{};

    RoomDescription() {
        SignIn("Ada");
        room.sessionName = "ABCDE";
    }
    void Open() {
        Canvas* canvas = AddCanvas(w.scene, "Lobby");
        ticket = AddRoomTicket(canvas, {}, At(Align::TopLeft, {726, 256}));
        canvas->node->Add<LobbyRoomDescription>(ticket.description, ticket.confirm)->Initialise(&room);
        Settle();
    }
    void Write(const std::string& text) {
        ticket.description->SetText(text);
        Frame();
        screen.Update();
        screen.Click(ticket.confirm->rect);
        Settle();
    }
    void Answer(const char* body, int times = 1) {
        server.Inject({.operation = Operation, .times = times, .body = body});
    }
    int Requests() const { return server.Requests(Operation); }
};

TEST_F(RoomDescription, IsCleanedKeptAndToldOnce) {
    Open();
    const int atFirst = Requests();
    Write("  Cats \t and   dogs 🐈 ");
    EXPECT_EQ(ticket.description->Text(), "Cats and dogs");
    EXPECT_EQ(LobbyRoomDescription::Saved(), "Cats and dogs");
    EXPECT_EQ(RoomInfos::Description("ABCDE"), "Cats and dogs");
    EXPECT_EQ(Sent(Operation, "description"), "Cats and dogs");
    EXPECT_FALSE(ticket.confirm->rect->IsInteractable());
    Write("Cats and dogs");
    EXPECT_EQ(Requests(), atFirst + 1);
}

TEST_F(RoomDescription, MaskedWordsTakeThePlaceOfThoseThatWereSent) {
    Open();
    Answer(R"({"success":true,"description":"*** cats"})");
    Write("Bad cats");
    const int told = Requests();
    EXPECT_EQ(ticket.description->Text(), "*** cats");
    EXPECT_EQ(LobbyRoomDescription::Saved(), "*** cats");
    EXPECT_EQ(RoomInfos::Description("ABCDE"), "*** cats");
    room.RoomVisibilityChanged.Raise();
    Settle();
    EXPECT_EQ(Requests(), told) << "the backend knows them";
}

TEST_F(RoomDescription, ARefusalEmptiesItAndNeverGoesOnForEver) {
    Open();
    const int atFirst = Requests();
    Answer(R"({"success":false,"refused":"blocked"})", 100);
    Write("Very bad");
    EXPECT_EQ(Requests(), atFirst + 2) << "the description, then none";
    EXPECT_EQ(ticket.description->Text(), "");
    EXPECT_EQ(LobbyRoomDescription::Saved(), "");
    EXPECT_TRUE(IsShown<ConfirmDialog>());
}

}  // namespace tovrik
