#include "ui/themes/ThemePinPanel.h"

#include <algorithm>

#include "localization/Localized.h"
#include "themes/PackName.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

namespace P = Look::Panel;

void ThemePinPanel::Ask(const std::string& packName, std::vector<PinChoice> choices, int preselected, Chosen chosen) {
    const Ref<ThemePinPanel> panel = choices.empty() ? nullptr : Instance();
    if (!panel) return;
    panel->BuildOnce();
    panel->name = PackName::OneLine(packName);
    panel->choices = std::move(choices);
    panel->validated = std::move(chosen);
    std::vector<std::string> options;
    for (const PinChoice& choice : panel->choices) options.push_back((choice.Pinned ? "• " : "") + choice.Label);
    panel->destination->SetOptions(std::move(options));
    panel->destination->ChooseQuietly(std::clamp(preselected, 0, int(panel->choices.size()) - 1));
    if (panel->IsOpen())
        panel->ShowTexts();
    else
        panel->SetOpen(true);
}

void ThemePinPanel::Build() {
    AddBackdrop(true);
    Rect* window = Kit::AddPanel(canvas, "Panel", {}, {.sizeDelta = {Width, Height}});
    auto* column = Add<Column>(window, "Column",
                               {.padding = {48, 48, 36, 36}, .spacing = 20, .align = Align::Top, .expand = Axes::Width},
                               {.at = Fill()});
    const auto write = [&](const char* label, float size, Colour colour, float height) {
        return Add<Label>(column, label,
                          {.size = size,
                           .smallest = 20,
                           .colour = colour,
                           .bold = true,
                           .align = Align::Centre,
                           .ellipsis = true,
                           .markup = false},
                          {.minimum = {.height = height}, .preferred = {.height = height}});
    };
    titleLabel = write("Title", 34, P::Text, 92);
    destination = Kit::AddDropDown(column, "Destination", {.minimum = {.height = 68}});
    stateLabel = write("State", 24, P::Muted, 36);

    auto* buttons = Add<Row>(column, "Buttons", {.spacing = 16, .expand = Axes::Width}, {.minimum = {.height = 76}});
    const auto add = [&](const char* button) {
        return Kit::AddPanelButton(
            buttons, {.text = " ", .name = button, .letters = 26},
            {.minimum = {.width = 0, .height = 76}, .preferred = {.width = 0}, .flexible = {.width = 1}});
    };
    Button* cancel = add("Cancel");
    Kit::SetCaption(cancel, "common.cancel");
    Kit::Localise(cancel);
    cancel->SetClick([this] { Close(); });
    validateButton = add("Validate");
    validateButton->SetClick([this] { Validate(); });
    OnUntilDestroyed(destination->Changed, [this] { ShowState(); });
}

void ThemePinPanel::ShowTexts() {
    titleLabel->SetText(Localized::Format("pin.title", name.empty() ? Localized::Get("lobby.untitledPack") : name));
    ShowState();
}

void ThemePinPanel::ShowState() const {
    if (choices.empty()) return;
    const bool isPinned = choices[std::size_t(std::clamp(Selected(), 0, int(choices.size()) - 1))].Pinned;
    stateLabel->SetText(Localized::Get(isPinned ? "pin.stateIn" : "pin.stateOut"));
    Kit::SetCaption(validateButton, Localized::Get(isPinned ? "lobby.unpin" : "lobby.pin"));
    CreatorUi::SetBack(validateButton, isPinned ? P::Danger : P::Good);
}

void ThemePinPanel::Validate() {
    const Chosen chosen = std::exchange(validated, {});
    const int place = Selected();
    Close();
    chosen(place);
}

void ThemePinPanel::Closed() {
    validated = {};
    destination->Close();
}

}  // namespace tovrik
