// The browser's rows. Each room has one, but it is filled only once it is in sight and its turn to come in has come:
// long lists cost no more than short ones, and no frame has to draw all the new names.
#include "ui/flow/RoomBrowserPanel.h"

#include <algorithm>
#include <map>

#include "core/audio/AudioManager.h"

namespace tovrik {

std::vector<RoomListing> KeepPlaces(const std::vector<RoomListing>& shown, const std::vector<RoomListing>& listed) {
    std::map<std::string, std::size_t> places;
    for (std::size_t i = 0; i < shown.size(); ++i) places.emplace(shown[i].sessionName, i);
    std::vector<RoomListing> kept = shown;
    for (const RoomListing& room : listed) {
        const auto place = places.find(room.sessionName);
        if (place == places.end())
            kept.push_back(room);
        else
            kept[place->second] = room;
    }
    return kept;
}

class RoomBrowserPanel::Touch final : public Part {
public:
    explicit Touch(RoomBrowserPanel& p) : panel(p) {}
    bool Handles(PointerKind kind) const override { return kind == PointerKind::Down || kind == PointerKind::Up; }
    void Handle(const PointerEvent& event) override {
        if (event.kind == PointerKind::Down) return panel.touching.emplace_back(this), void();
        std::erase_if(panel.touching, [this](const Ref<Part>& other) { return other == this; });
        panel.touchedAt = world->realTime;
    }

private:
    RoomBrowserPanel& panel;
};

void RoomBrowserPanel::WatchTouches(Parent place) { place.node->Add<Touch>(*this); }

bool RoomBrowserPanel::IsTouched() const {
    return world->realTime < touchedAt + HoldSeconds ||
           std::ranges::any_of(touching, [](const Ref<Part>& part) { return part && part->IsEnabled(); });
}

void RoomBrowserPanel::PlaceRooms(std::vector<RoomListing> rooms) {
    for (std::size_t i = rooms.size(); i < lines.size(); ++i) lines[i].row->node->Destroy();
    lines.resize(rooms.size());
    for (std::size_t i = 0; i < rooms.size(); ++i) {
        Line& line = lines[i];
        if (!line.row) line.row = RoomRowUI::AddTo(browser.list->content);
        line.room = std::move(rooms[i]);
        line.isBound = false;
    }
    CancelRowSounds();
    if (lines.empty()) return;
    if (animateRows) cascadeStart = world->realTime;
    for (std::size_t i = 0; i < lines.size(); ++i) lines[i].hasToEnter = HasToEnter(int(i));
    areComingIn = lines.back().hasToEnter;  // it is among the last
    ShowRowsInSight();
    ScheduleRowSounds();
    animateRows = false;
}

void RoomBrowserPanel::ShowRowsInSight() {
    constexpr float step = RoomRowUI::Height + RoomListSpacing;
    const float top = browser.list->Position().y, bottom = top + browser.list->rect->Size().y;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        Line& line = lines[i];
        const bool isInSight = float(i + 1) * step > top && float(i) * step < bottom;
        line.row->SetInSight(isInSight);
        const double delay = line.hasToEnter ? EntryDelay(int(i)) : 0;
        if (!isInSight || line.isBound || delay > 0) continue;
        line.isBound = true;
        const bool isNew = !line.row->Parts().card;
        line.row->Bind(line.room, [this, room = line.room] { Join(room); }, ExplainOtherPlatform);
        if (isNew) {
            WatchTouches(line.row->Parts().join);
            WatchTouches(line.row->Parts().explainPrize);
        }
        constexpr double tooLate = 0.1;  // it was scrolled to after its turn
        if (std::exchange(line.hasToEnter, false) && delay > -tooLate) line.row->PlayEntry(0);
    }
}

// ---- Coming in, one after the other ----
double RoomBrowserPanel::EntryDelay(int position) const {
    return RowStagger * std::min(position, RowsInTurn - 1) - (world->realTime - cascadeStart);
}

bool RoomBrowserPanel::HasToEnter(int position) const {
    return cascadeStart >= 0 && (animateRows || EntryDelay(position) > 0);
}

void RoomBrowserPanel::ScheduleRowSounds() {
    if (!rowEntryClip) return;
    for (int i = 0; i < std::min(int(lines.size()), RowsInTurn); ++i)
        if (HasToEnter(i))
            rowEntryPending.push_back(AfterReal(std::max(EntryDelay(i), 0.0), [this, i] { PlayRowSound(i); }));
}

void RoomBrowserPanel::CancelRowSounds() {
    for (const Ref<Task>& sound : std::exchange(rowEntryPending, {})) Stop(sound);
}

void RoomBrowserPanel::PlayRowSound(int position) {
    constexpr float volume = 0.6f, firstPitch = 0.95f, pitchStep = 0.035f, highestPitch = 1.3f;
    const Ref<AudioManager> audio = AudioManager::Instance();
    if (!audio) return;
    if (rowEntryPool.size() < RowEntrySources) {
        rowEntryPool.push_back(node->Add<AudioSource>());
        AudioManager::RouteToSfx(rowEntryPool.back());
    }
    AudioSource* source = rowEntryPool[rowEntryNext++ % rowEntryPool.size()];
    source->SetClip(rowEntryClip);
    source->SetPitch(std::min(firstPitch + pitchStep * float(position), highestPitch));
    source->SetVolume(volume * audio->SfxVolume());
    source->Play();
}

}  // namespace tovrik
