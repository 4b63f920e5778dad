#include "ui/themes/SoundRowUI.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Format.h"
#include "engine/interface/RowsInSight.h"
#include "engine/interface/Shapes.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

using Ui = CreatorUi;

namespace {

constexpr Colour IdleTint = Ui::Inset, FocusedTint = Rgb(0x33333D), DraggedTint = Rgb(0x2A4468);

Label* AddNumber(Parent row, const char* name, Colour colour, float width) {
    Label* label = Ui::NewLabel(name, row, "", 21, colour, 28);
    label->Edit()->align = Align::Centre;
    label->Edit()->wrap = false;
    Ui::SetWidth(label, width);
    label->rect->Edit()->minimum.width = width;
    return label;
}

void Arm(Button* button, SoundRowUI::Action action) {
    button->SetClick([action = std::move(action)] {
        if (action) action();
    });
}

}  // namespace

// ---- The handle ----
void SoundRowReorder::Attach(SoundRowUI* draggedRow) {
    row = draggedRow;
    target = node->Find<ISoundReorderTarget>(In::Parents);
}

void SoundRowReorder::Handle(const PointerEvent& event) {
    if (!row || !target) return;
    if (event.kind == PointerKind::Drag) return target->ReorderMoved(*row, event.at);
    const bool isBeginning = event.kind == PointerKind::DragBegin;
    row->SetDragged(isBeginning);
    isBeginning ? target->ReorderBegan(*row) : target->ReorderEnded(*row);
}

// ---- The row ----
SoundRowUI* SoundRowUI::AddTo(Parent list) {
    Rect* place = AddRect(list, "SoundRow", {.minimum = {.height = 72}});
    auto* row = place->node->Add<SoundRowUI>();
    RowsInSight::Of(list)->Fill(place, [row] { row->Build(); });
    return row;
}

void SoundRowUI::Build() {
    auto* card = node->rect->Also<Row>({.padding = {4, 14, 8, 8}, .spacing = 12, .align = Align::Left});
    background = card->Also<Image>({.picture = Shapes::RoundedBox(18), .tint = IdleTint});
    // Wider than what is seen of it: for thumbs.
    Rect* grip = AddRect(card, "Handle", {.minimum = {52, 56}, .preferred = {52, 56}});
    handle = grip->node->Add<SoundRowReorder>();
    Ui::NewIcon(grip, UiIcons::Kind::Handle, 30, Ui::Muted);
    indexLabel = AddNumber(card, "Rank", Ui::Muted, 36);
    const auto button = [card](const char* name, UiIcons::Kind icon, Colour colour, Image*& glyph) {
        constexpr float side = 56;
        Button* made = Ui::NewIconButton(card, name, icon, colour, side, glyph);
        made->rect->Edit()->minimum = {side, side};
        return made;
    };
    Image* glyph = nullptr;
    playButton = button("Play", UiIcons::Kind::Play, Ui::Good, glyph);
    nameField = Ui::NewInput(card, "creator.soundName", "", {}, false, 23);
    Kit::Localise(nameField->placeholder);
    nameField->rect->Edit()->minimum = {240, 56};
    nameField->rect->Edit()->flexible.width = 1;
    durationLabel = AddNumber(card, "Duration", Ui::Muted, 62);
    waveform = Add<Image>(card, "Waveform", {.tint = Look::Sky},
                          {.minimum = {140, 46}, .preferred = {260, 46}, .flexible = {.width = 0.6f}});
    trimButton = waveform->Also<Button>({.pressed = {}});
    editButton = button("Edit", UiIcons::Kind::Edit, Ui::Accent, glyph);
    imageButton = button("Image", UiIcons::Kind::Picture, Ui::Muted, thumbnailPlaceholder);
    Rect* window =
        AddRect(imageButton, "Window", {.at = Fill(4), .blocksPointers = false, .clips = true, .clipRadius = 10});
    thumbnail = Add<Image>(window, "Fill", {.aspect = Aspect::Cover}, {.at = Fill()});
    removeButton = button("Remove", UiIcons::Kind::Trash, Ui::Danger, glyph);
    Listen();
    Show();
}

void SoundRowUI::Listen() {
    OnUntilDestroyed(nameField->Changed, [this](const std::string& name) {
        if (content.rename) content.rename(name);
    });
    OnUntilDestroyed(nameField->Selected, [this] { ShowState(); });
    OnUntilDestroyed(nameField->Deselected, [this] { ShowState(); });
}

void SoundRowUI::Bind(Content next) {
    content = std::move(next);
    if (background) Show();
}

void SoundRowUI::Show() {
    SetRank(content.rank);
    if (nameField->Text() != content.name) nameField->SetTextQuietly(content.name);  // or the caret would move
    durationLabel->SetText(Clock(content.seconds));
    waveform->Edit()->picture = content.waveform;
    waveform->SetTint(content.waveform.size.x > 0 ? Look::Sky : Ui::Clear);
    ShowState();
    handle->Attach(this);
    Arm(playButton, content.play);
    Arm(trimButton, content.trim);
    Arm(editButton, content.trim);
    Arm(imageButton, content.pickPicture);
    Arm(removeButton, content.remove);
    const bool hasPicture = content.picture.size.x > 0;
    thumbnail->Edit()->picture = content.picture;
    thumbnail->node->SetActive(hasPicture);
    thumbnailPlaceholder->node->SetActive(!hasPicture);
}

void SoundRowUI::SetRank(int rank) {
    content.rank = rank;
    if (indexLabel) indexLabel->SetText(Format("{0:00}", rank));
}

void SoundRowUI::SetDragged(bool isIt) {
    isDragged = isIt;
    ShowState();
}

void SoundRowUI::ShowState() const {
    background->SetTint(isDragged ? DraggedTint : IsTyping() ? FocusedTint : IdleTint);
}

std::string SoundRowUI::Clock(float seconds) {
    if (!(seconds > 0)) return "--:--";
    const int whole = std::max(int(std::nearbyint(seconds)), 1);
    return Format("{0}:{1:00}", whole / 60, whole % 60);
}

}  // namespace tovrik
