#include "ui/flow/VisibilityToggle.h"

#include "localization/Localized.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

VisibilityToggle* VisibilityToggle::Create(Parent parent, const Place& at, float fontSize) {
    // The caption comes with the first drawing.
    Button* made = Kit::AddButton(parent, "VisibilityToggle", {.text = "…", .icon = "Globe", .letters = fontSize}, at);
    return made->node->Add<VisibilityToggle>();
}

void VisibilityToggle::Created() {
    if (openSprite == Picture()) openSprite = Kit::Icon("Globe");
    if (privateSprite == Picture()) privateSprite = Kit::Icon("Lock");
    Bind();
}

void VisibilityToggle::Bind() {
    if (bound) return;
    bound = true;
    background = Find<Plate>(In::Self, WithInactive);
    button = Find<Button>(In::Self, WithInactive);
    label = Find<Label>(In::Children, WithInactive);
    if (Node* icon = node->FindNode("Icon")) stateIcon = icon->Find<Image>(In::Self, WithInactive);
    if (button) button->SetClick([this] { Flip(); });
    OnUntilDestroyed(Localized::LocaleChanged, [this] { Draw(); });
    Draw();
}

void VisibilityToggle::SetWithoutNotify(bool isPublicNow) {
    Bind();
    isPublic = isPublicNow;
    Draw();
}

void VisibilityToggle::SetInteractable(bool on) {
    Bind();
    if (button) button->rect->Edit()->interactable = on;
    if (label) label->rect->SetAlpha(on ? 1 : DimmedAlpha);
    if (stateIcon) stateIcon->rect->SetAlpha(on ? 1 : DimmedAlpha);
}

void VisibilityToggle::Flip() {
    isPublic = !isPublic;
    Draw();
    Changed.Raise(isPublic);
}

void VisibilityToggle::Draw() {
    if (background) background->Edit()->colour = isPublic ? openColor : privateColor;
    if (stateIcon) stateIcon->Edit()->picture = isPublic ? openSprite : privateSprite;
    if (label) label->SetText(Localized::Get(isPublic ? "lobby.open" : "lobby.private"));
}

}  // namespace tovrik
