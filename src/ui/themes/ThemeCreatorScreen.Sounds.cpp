// The list of sounds: its rows, their order, their cuts, and what one hears of them.
#include "ui/themes/ThemeCreatorScreen.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "engine/base/Format.h"
#include "engine/base/Numbers.h"
#include "scoring/ScoringPreparation.h"
#include "ui/themes/SoundTrimPanel.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/WaveformSprite.h"

namespace tovrik {

using Ui = CreatorUi;

// The rows come in the order of the list's children, so a place in this vector is also the row's
// index. Callers use each entry without a check: only nodes with a SoundRowUI belong under the
// list.
static std::vector<SoundRowUI*> RowsOf(const Rect* list) {
    std::vector<SoundRowUI*> rows;
    for (const auto& row : list->node->ChildList()) rows.push_back(row->Find<SoundRowUI>());
    return rows;
}

// ---- Rows ----
// A row stays as long as its sound: who types a name in it goes on.
void ThemeCreatorScreen::RefreshSounds() {
    PruneWaveforms();
    // Rows are matched by sound, not by place. Each match is extracted, so what remains at the end
    // are rows whose sound is gone. With rows A, B, C and a draft of A, C, D, row A stays, C moves
    // from index 2 to 1, D gets a new row, and B is destroyed.
    std::map<DraftSoundRef, SoundRowUI*> known;
    for (SoundRowUI* row : RowsOf(look.list)) known.emplace(row->payload, row);
    int rank = 0;
    for (const DraftSoundRef& sound : draft->sounds) {
        const auto old = known.extract(sound);
        SoundRowUI* row = old ? old.mapped() : SoundRowUI::AddTo(look.list);
        if (row->node->Index() != rank) row->node->SetIndex(rank);
        // Indices start at 0, the numbers shown to the player at 1.
        Bind(*row, sound, ++rank);
    }
    for (const auto& [sound, row] : known) row->node->Destroy();
    // The rows are in draft order again, so the index of a held row is once more its sound's place
    // in the draft. ReorderEnded relies on that to move the right sound; without a held row, -1
    // says that no drag is on.
    reorderFrom = reordered ? reordered->node->Index() : -1;
    RefreshDetails();
}

// The handlers hold their own copy of the sound's reference, not the row or its rank, so they stay
// right when the row moves.
void ThemeCreatorScreen::Bind(SoundRowUI& row, const DraftSoundRef& sound, int rank) {
    row.payload = sound;
    row.node->name = "Sound_" + sound->displayName;
    const AudioSamplesRef& kept = sound->Trimmed();
    const ImportedImageRef picture = ImageOf(sound->imageBytes);
    row.Bind({.rank = rank,
              .name = sound->displayName,
              .waveform = Waveform(sound),
              .picture = picture ? picture->sprite : Picture(),
              .seconds = kept ? kept->Duration() : 0,
              .rename =
                  [this, sound](const std::string& name) {
                      // Only the details are refreshed: the row already shows the typed name.
                      sound->displayName = name;
                      RefreshDetails();
                  },
              .play = [this, sound] { Play(sound); },
              .trim = [this, sound] { OpenTrimPanel(sound); },
              .pickPicture =
                  [this, sound] {
                      OpenImagePicker([sound](const ImportedImageRef& image) {
                          sound->imageBytes = image ? image->bytes : nullptr;
                          sound->imageExtension = image ? image->extension : ".png";
                      });
                  },
              .remove =
                  [this, sound] {
                      std::erase(draft->sounds, sound);
                      RefreshSounds();
                  }});
}

Picture ThemeCreatorScreen::Waveform(const DraftSoundRef& sound) {
    // A first request creates an empty entry, whose width of 0 counts as out of date. After that
    // only a changed cut builds a new picture: moving the start from 0.5 to 0.8 does, while
    // renaming or reordering doesn't.
    CachedWave& wave = waveforms[sound];
    const bool isSame =
        wave.sprite.size.x > 0 && AreClose(wave.start, sound->trimStart) && AreClose(wave.length, sound->trimLength);
    if (!isSame)
        wave = {WaveformSprite::Build(sound->Trimmed(), SoundRowUI::WaveWidth, SoundRowUI::WaveHeight),
                sound->trimStart, sound->trimLength};
    return wave.sprite;
}

void ThemeCreatorScreen::PruneWaveforms() {
    // The keys are references to sounds, so without this the map would go on holding those that
    // have left the draft.
    const std::set<DraftSoundRef> present(draft->sounds.begin(), draft->sounds.end());
    std::erase_if(waveforms, [&](const auto& entry) { return !present.contains(entry.first); });
}

ImportedImageRef ThemeCreatorScreen::ImageOf(const PictureFile& bytes) const {
    // This compares pointers, not contents, which is why LoadPack makes equal pictures share their
    // bytes. A sound without a picture, or with one that isn't in the reserve, gives null.
    const auto image = std::ranges::find(images, bytes, &ImportedImage::bytes);
    return bytes && image != images.end() ? *image : nullptr;
}

// As many of the newest sounds as there is room for. Whoever is busy in the list isn't disturbed.
void ThemeCreatorScreen::ScrollToNewest(int count) {
    const std::vector<SoundRowUI*> rows = RowsOf(look.list);
    if (rows.empty() || count <= 0 || reordered || std::ranges::any_of(rows, &SoundRowUI::IsTyping)) return;
    auto* view = look.list->node->Parent()->Find<ScrollView>();
    constexpr float beyondTheEnd = 1e6f;
    // The view goes to the bottom first and is then asked to show the oldest of the new rows. With
    // 10 rows and a count of 3 that is index 7; a count of 15 would give -5 and is held at 0.
    view->SetPosition({0, beyondTheEnd});
    view->Show(rows[std::max(int(rows.size()) - count, 0)]->node->rect);
}

// ---- Listening ----
void ThemeCreatorScreen::Play(const DraftSoundRef& sound) {
    constexpr float silence = 0.01f, fade = 0.03f;
    const AudioSamplesRef kept = sound->Trimmed();
    if (!kept || kept->IsEmpty()) return;
    // What is heard is the cut as scoring prepares it, at most PreviewMaxSeconds long, and not the
    // cut itself. The message therefore gives two lengths: kept for the player's cut, heard for
    // what a game plays.
    const AudioSamplesRef heard = ScoringPreparation::Reference(kept, PreviewMaxSeconds, silence, fade);
    preview->Stop();
    preview->SetClip(ScoringPreparation::Playback(heard)->ToClip(sound->displayName));
    preview->Play();
    Say(Format("'{0}' : {1:0.0}s gardes, ", sound->displayName, kept->Duration()) +
            Format("{0:0.0}s joues en partie.", heard->Duration()),
        Ui::TextColor);
}

// ---- Order ----
void ThemeCreatorScreen::Renumber() const {
    // Numbers follow the rows, not the draft, because during a drag the draft still has the old
    // order.
    int rank = 0;
    for (SoundRowUI* row : RowsOf(look.list)) row->SetRank(++rank);
}

void ThemeCreatorScreen::ReorderBegan(SoundRowUI& row) {
    reorderFrom = row.node->Index();
    reordered = &row;
    // Until the first move arrives, the row's own corner stands in for the pointer, since
    // HoldReordered may need one before that.
    reorderPointer = row.node->rect->OnScreen().origin;
}

void ThemeCreatorScreen::ReorderMoved(SoundRowUI& row, Vec2 pointer) {
    reorderPointer = pointer;
    int above = 0;
    // The new index is the number of other rows that begin above the pointer, with y growing
    // upwards. With A, B and C at 300, 200 and 100 and A held at 150, only B is above, so A goes
    // to index 1.
    for (const SoundRowUI* other : RowsOf(look.list))
        above += other != &row && other->node->rect->OnScreen().origin.y > pointer.y;
    if (above == row.node->Index()) return;
    row.node->SetIndex(above);
    Renumber();
}

void ThemeCreatorScreen::ReorderEnded(SoundRowUI& row) {
    const int to = row.node->Index();
    // The draft changes once, at the end: a row taken from 4 to 1 gives a single Move(4, 1),
    // whatever it passed on its way.
    if (reorderFrom >= 0 && reorderFrom != to) draft->Move(reorderFrom, to);
    reorderFrom = -1;
    reordered = nullptr;
    Renumber();
}

// The list goes on below a row that is held: at an end of it, what lies beyond comes into sight, and sounds may arrive.
void ThemeCreatorScreen::HoldReordered() {
    constexpr float edge = 50, unitsPerSecond = 700;
    if (reorderFrom < 0 || !reordered) return;
    auto* view = look.list->node->Parent()->Find<ScrollView>();
    const Box bounds = view->rect->Bounds();
    const float at = view->rect->OnScreen().In(reorderPointer).y;
    // Positions grow towards the end of the list, so -1 scrolls back to its start. In a view from
    // 0 to 600, a pointer at 570 is above 550 and scrolls up; a frame of 0.02 s then moves it by
    // 14 units.
    const float way = at > bounds.max.y - edge ? -1.0f : at < bounds.min.y + edge ? 1.0f : 0.0f;
    if (way != 0) view->SetPosition(view->Position() + Vec2{0, way * unitsPerSecond * float(world->realDelta)});
    // The rows may have moved under a pointer that stays still, so the place is worked out again
    // in every frame of a drag.
    ReorderMoved(*reordered, reorderPointer);
}

// ---- Cuts ----
void ThemeCreatorScreen::OpenTrimPanel(const DraftSoundRef& sound) {
    // The panel gets the full recording rather than the trimmed part, so an earlier cut can be
    // widened again.
    if (!sound->samples || sound->samples->IsEmpty()) return Say("Ce son n'a rien a decouper.", Ui::Amber);
    // The panel plays through this same source.
    preview->Stop();
    SoundTrimPanel::Open(
        {.title = sound->displayName,
         .recording = sound->samples,
         .start = sound->trimStart,
         .length = sound->trimLength,
         .playedSeconds = PreviewMaxSeconds,
         .longest = ThemeDraft::MaxSoundSeconds,
         .speaker = preview,
         .use =
             [this, sound](float start, float length) {
                 // Only the two numbers change, never the recording. RefreshSounds then finds the
                 // cached waveform out of date and has it drawn again.
                 sound->trimStart = start;
                 sound->trimLength = length;
                 RefreshSounds();
                 Say(Format("'{0}' : extrait de {1:0.0} s a partir de ", sound->displayName, length) +
                         Format("{0:0.0} s.", start),
                     Ui::Good);
             },
         .addClip = [this, sound](float start, float length, const std::string& wantedName) -> std::string {
             const DraftSoundRef slice = draft->AddSlice(sound, start, length, wantedName);
             // An empty name tells the panel that no slice was made. Otherwise it gets the name
             // the slice really has, which need not be the wanted one.
             if (!slice) return "";
             RefreshSounds();
             return slice->displayName;
         },
         .suggestName = [this, sound] { return draft->SuggestSliceName(*sound); }});
}

}  // namespace tovrik
