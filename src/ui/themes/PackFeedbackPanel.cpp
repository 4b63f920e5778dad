#include "ui/themes/PackFeedbackPanel.h"

#include "engine/base/Text.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Markup.h"
#include "engine/interface/Widgets.h"
#include "localization/Localized.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

namespace P = Look::Panel;

static constexpr float Width = 900, ButtonHeight = 84;

PackFeedbackPanel::PackFeedbackPanel()
    : OverlayPanel({.order = SortingOrder, .matchHeight = 0.5f, .window = {Width, 560}, .closesOnSceneChange = true}) {}

void PackFeedbackPanel::Build() {
    AddBackdrop();
    Rect* panel = Kit::AddPanel(canvas, "Panel", {.guest = "Tilda"}, {.sizeDelta = {Width, 340}});
    panel->Edit()->fit = Axes::Height;
    panel->Also<Column>({.padding = {48, 48, 40, 40}, .spacing = 20, .align = Align::Top, .expand = Axes::Width});
    Kit::Localise(Add<Label>(
        panel, "Title", {.text = "feedback.title", .size = 40, .colour = P::Text, .bold = true, .align = Align::Centre},
        {.minimum = {.height = 56}}));
    message =
        Add<Label>(panel, "Message", {.size = 28, .colour = Rgb(0xB8B8C7), .align = Align::Centre, .balanced = true},
                   {.minimum = {.height = 90}});

    auto* answers =
        Add<Row>(panel, "Buttons", {.spacing = 16, .expand = Axes::Width}, {.minimum = {.height = ButtonHeight}});
    const auto add = [&](const char* name, const char* caption, Colour colour, PackFeedback verdict) {
        Button* button = Kit::AddPanelButton(answers, {.text = caption, .name = name, .back = colour, .letters = 28},
                                             {.minimum = {.height = ButtonHeight}, .preferred = {.width = 0}});
        Kit::Localise(button)->SetClick([this, verdict] { Tell(verdict); });
    };
    add("Liked", "feedback.liked", Rgb(0x3D9E5C), PackFeedback::Liked);
    add("Fine", "feedback.fine", P::Neutral, PackFeedback::Fine);
    add("Problem", "feedback.problem", Rgb(0xD9453D), PackFeedback::Problem);
}

void PackFeedbackPanel::ShowTexts() {
    constexpr std::size_t mostLetters = 60;
    message->SetText(Localized::Format(
        "feedback.about", IsBlank(pack) ? Localized::Get("lobby.untitledPack") : NameWithoutMarks(pack, mostLetters)));
}

void PackFeedbackPanel::Show(const std::string& packName, Answer answer) {
    std::exchange(answered, {})(PackFeedback::Fine);
    answered = std::move(answer);
    pack = packName;
    SetOpen(true);
    ShowTexts();
}

void PackFeedbackPanel::Tell(PackFeedback verdict) {
    const Answer told = std::exchange(answered, {});
    Close();
    told(verdict);
}

}  // namespace tovrik
