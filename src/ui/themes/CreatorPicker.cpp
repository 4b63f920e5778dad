#include "ui/themes/CreatorPicker.h"

#include "engine/interface/Layout.h"
#include "engine/interface/Shapes.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

namespace P = Look::Panel;

void CreatorPicker::Open(CreatorChoices choices) {
    const Ref<CreatorPicker> panel = Instance();
    if (!panel) return;
    panel->Close();
    panel->shown = std::move(choices);
    panel->SetOpen(true);
}

void CreatorPicker::Build() {
    AddBackdrop(true);
    window = Kit::AddPanel(canvas, "Choices", {}, {});
    window->Also<Button>({.pressed = {}})->SetClick([this] { Close(); });  // as one beside it does
    auto* column = Add<Column>(window, "Column", {.padding = {28, 28, 24, 24}, .spacing = 14, .expand = Axes::Width},
                               {.at = Fill()});
    title = Kit::AddPanelTitle(column, "Edit", Look::Grape, "");
    first = Add<Column>(column, "First", {.spacing = 10, .expand = Axes::Width})->rect;
    list = CreatorUi::BuildScrollArea(column, "List");
}

void CreatorPicker::ShowTexts() {
    window->SetSize(shown.size);
    title->SetText(shown.title);
    for (const Rect* old : {first, list})
        for (Node* choice : old->node->Children()) choice->Destroy();
    first->node->SetActive(!shown.first.empty());
    for (const CreatorChoice& choice : shown.first) AddChoice(first, choice);
    for (const CreatorChoice& choice : shown.list) AddChoice(list, choice);
    if (shown.list.empty() && !shown.nothing.empty())
        CreatorUi::NewLabel("Empty", list, shown.nothing, 24, P::Muted, 60);
}

void CreatorPicker::AddChoice(Rect* to, const CreatorChoice& choice) {
    Button* button = Kit::AddPanelButton(
        to, {.text = choice.text, .back = choice.back, .fore = choice.fore, .letters = 24, .isFromOutside = true},
        {.minimum = {.height = 72}});
    button->SetClick([this, choose = choice.choose] {
        Close();
        choose();
    });
    if (choice.picture.size.x <= 0) return;
    Rect* frame = AddRect(button->node->Child("Content"), "Thumb",
                          {.minimum = {52, 52}, .preferred = {52, 52}, .clips = true, .clipRadius = 10});
    frame->node->SetIndex(0);
    Add<Image>(frame, "Picture", {.picture = choice.picture, .aspect = Aspect::Cover, .catchesPointer = false},
               {.at = Fill()});
}

}  // namespace tovrik
