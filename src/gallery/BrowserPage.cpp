// The room browser with simulated rooms that change every second: `gallery Browser`, or another number of them behind
// it.
#include <cstdlib>

#include "backend/RoomPrizes.h"
#include "engine/base/Format.h"
#include "engine/base/SeededRandom.h"
#include "gallery/MenuScenePage.h"
#include "gallery/Pages.h"
#include "gallery/SampleTexts.h"
#include "networking/RoomInfos.h"
#include "networking/online/RoomCountry.h"
#include "ui/flow/CountryPreferencePanel.h"
#include "ui/flow/RoomBrowserPanel.h"

namespace tovrik {

namespace {

class SimulatedRooms final : public Component {
    void Created() override {
        const int count = GalleryArguments.empty() ? 200 : std::atoi(GalleryArguments[0].c_str());
        const std::vector<std::string>& countries = RoomCountry::KnownIso();
        std::vector<RoomInfos::Entry> infos;
        std::map<std::string, int> prizes;
        for (int i = 0; i < count; ++i) {
            const std::string name = Format("SIM{0}", i);
            const bool isVersus = i % 3 == 1;
            rooms.emplace_back("E" + name, name, "eu", 1 + i % 4, isVersus ? 4 : 5, i % 11 == 5,
                               i % 13 == 12 ? "" : countries[std::size_t(i * 7) % countries.size()],
                               isVersus ? RoomMode::Versus : RoomMode::Classic, i % 11 == 4);
            const auto& [host, said] = People[std::size_t(i) % std::size(People)];
            infos.push_back({.roomCode = name, .hostName = host, .description = said, .simulatedFriend = i % 10 == 0});
            if (i % 4 == 0) prizes[name] = 250 * (i + 1);
        }
        RoomInfos::Simulate(infos);
        RoomPrizes::Simulate(prizes);
        RoomBrowserPanel::SimulateRooms(rooms);
    }

    void Frame() override {
        if (world->realTime < changedAt + 1 || rooms.empty()) return;
        changedAt = world->realTime;
        for (RoomListing& room : rooms) room.playerCount = 1 + Chance::Range(0, room.maxPlayers);
        std::rotate(rooms.begin(), rooms.begin() + 1, rooms.end());
        RoomBrowserPanel::SimulateRooms(rooms);
    }

    static constexpr std::pair<const char*, const char*> People[] = {
        {"Zoé", "Only animal noises!"},
        {"ペンギン", "だれでもどうぞ！"},
        {"dino_dan", ""},
        {"محمد", "أهلًا بالجميع"},
        {"<b>Captain</b> <size=90>Moo", "<color=red>Marks are <sprite name=\"rokibuck\"> drawn"},
        {"Señor Mago of the Seven Loud Mountains and Valleys", "Beginners welcome, nobody laughs at you!"},
        {"", "This host has no name"},
        {"模仿大师", "随便玩玩，欢迎新手"},
    };
    std::vector<RoomListing> rooms;
    double changedAt = 0;
};

void BuildBrowserPage(Node* scene) {
    LoadSampleTexts();
    BuildMenuScenePage(scene);
    scene->Add<SimulatedRooms>();
    RoomBrowserPanel::Show();
}

void BuildCountriesPage(Node* scene) {
    LoadSampleTexts();
    BuildMenuScenePage(scene);
    CountryPreferencePanel::Show();
}

}  // namespace

std::vector<GalleryPage> BrowserPages() {
    return {
        {"Browser", BuildBrowserPage, 1.8, 1},
        {"Countries", BuildCountriesPage, 1.2},
    };
}

}  // namespace tovrik
