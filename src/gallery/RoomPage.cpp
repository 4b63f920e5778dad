// A real room: `gallery Room` opens one and shows its code, `gallery Room CODE` enters it.
#include <filesystem>
#include <unistd.h>

#include "backend/MobileAccount.h"
#include "backend/MobileIdentity.h"
#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Settings.h"
#include "engine/device/Application.h"
#include "engine/interface/Canvas.h"
#include "gallery/LocalRelay.h"
#include "gallery/Pages.h"
#include "gallery/RoomVisit.h"
#include "networking/NetworkService.h"
#include "networking/VoiceServices.h"
#include "networking/online/NetworkInstaller.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

namespace {

class RoomPage final : public Component {
    static constexpr double AccountSeconds = 5;  // then it goes without

    void Created() override {
        const Rect* canvas = AddCanvas(node, "Canvas")->rect;
        Add<Image>(canvas->node, "Back", {.tint = Look::Panel::Card}, {.at = Fill()});
        text = Add<Label>(canvas->node, "Room", {.size = 40, .colour = Look::Paper, .align = Align::TopLeft},
                          {.at = Fill(80)});
        start = Kit::AddButton(canvas->node, "Start",
                               {.text = "Start", .colour = Look::Lime, .clicked = [this] { visit->StartGame(); }},
                               {.anchorMin = Align::BottomRight,
                                .anchorMax = Align::BottomRight,
                                .pivot = Align::BottomRight,
                                .position = {-80, 80},
                                .sizeDelta = {360, 120}});
        start->node->SetActive(false);
        MobileIdentity::Install();
        Start(Enter());
    }

    Routine<> Enter() {
        const double end = world->realTime + AccountSeconds;
        co_await Until([end] { return MobileAccount::HasCredentials() || world->realTime > end; });
        UseLocalRelay();
        NetworkInstaller::Install();
        visit = node->AddChild("Visit")->Add<RoomVisit>(GalleryArguments.empty() ? "" : GalleryArguments[0]);
    }

    void Frame() override {
        text->node->SetActive(!visit || !visit->Game());
        if (!visit) return text->SetText("...");
        INetworkService& network = *NetworkServices::Current();
        std::string lines = network.RoomCode().empty() ? visit->Trouble() : network.RoomCode();
        IVoiceChat* const voices = VoiceServices::Current();
        for (int rank = 0; const TovrikPlayerRef& player : network.Players()) {
            if (voices && player->isLocal) Speak(*voices, rank);
            lines += "\n" + player->displayName;
            if (player->isHost) lines += "  (host)";
            if (voices && voices->IsSpeaking(rank)) lines += "  speaks";
            ++rank;
        }
        text->SetText(lines);
        start->node->SetActive(network.IsHost() && network.Status() == NetworkStatus::InLobby);
    }

    // Everybody is heard in the lobby; a game needs the microphone for its takes.
    void Speak(IVoiceChat& voices, int rank) const {
        const bool isOpen = !visit->Game();
        voices.SetLocalPlayerIndex(rank);
        voices.SetHoldsMicrophone(isOpen);
        voices.SetTransmitting(isOpen);
        voices.SetListening(isOpen);
    }

    Label* text = nullptr;
    Button* start = nullptr;
    Ref<RoomVisit> visit;
};

void BuildRoomPage(Node* scene) {
    if (Application::ArgumentAfter("--data").empty()) {  // each window is a player of its own
        Files::SetDataFolder(std::filesystem::temp_directory_path() / Format("tovrik-gallery-{0}", getpid()));
        Settings::Reload();
    }
    scene->Add<RoomPage>();
}

}  // namespace

std::vector<GalleryPage> RoomPages() { return {{"Room", BuildRoomPage, 0.5, 1}}; }

}  // namespace tovrik
