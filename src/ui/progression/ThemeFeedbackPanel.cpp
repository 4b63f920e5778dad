#include "ui/progression/ThemeFeedbackPanel.h"

#include <algorithm>

#include "backend/TovrikBackend.h"
#include "engine/interface/Layout.h"
#include "engine/interface/ScrollView.h"
#include "themes/PackName.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

namespace P = Look::Panel;

static constexpr float Width = 900, Gap = 8;
static constexpr std::size_t RowsAtOnce = 5;  // more can be scrolled to

ThemeFeedbackPanel::ThemeFeedbackPanel()
    : OverlayPanel({.order = SortingOrder, .matchHeight = 0.5f, .window = {Width, 920}, .fadeIn = 0.16}) {}

void ThemeFeedbackPanel::Ask(std::vector<Entry> entries) {
    if (const Ref<ThemeFeedbackPanel> panel = Instance()) panel->Show(std::move(entries));
}

void ThemeFeedbackPanel::Build() {
    AddBackdrop();
    Rect* panel = Kit::AddPanel(canvas, "Panel", {.guest = "Tilda"}, {.sizeDelta = {Width, 400}});
    panel->Edit()->fit = Axes::Height;
    panel->Also<Column>({.padding = {48, 48, 40, 40}, .spacing = 16, .align = Align::Top, .expand = Axes::Width});
    const auto write = [&](const char* key, float size, Colour colour, bool bold, float height) {
        Kit::Localise(Add<Label>(
            panel, key,
            {.text = key, .size = size, .colour = colour, .bold = bold, .align = Align::Centre, .balanced = true},
            {.minimum = {.height = height}}));
    };
    write("feedback.themesTitle", 40, P::Text, true, 52);
    write("feedback.themesHint", 26, Rgb(0xB8B8C7), false, 40);
    content = CreatorUi::BuildScrollArea(panel, "Packs", false);
    Kit::Localise(Kit::AddPanelButton(panel, {.text = "feedback.go", .name = "Go", .back = P::Accent, .letters = 30},
                                      {.minimum = {.height = 84}}))
        ->SetClick([this] { Close(); });
}

void ThemeFeedbackPanel::Show(std::vector<Entry> packs) {
    Flush();
    entries = std::move(packs);
    votes.assign(entries.size(), PackFeedback::Fine);
    SetOpen(true);
    BuildRows();
}

void ThemeFeedbackPanel::BuildRows() {
    for (ThemeVoteRow* row : rows) row->node->Destroy();
    rows.clear();
    for (std::size_t i = 0; i < entries.size(); ++i) {
        const Entry& entry = entries[i];
        auto* row = rows.emplace_back(AddRect(content, "Theme_" + entry.itemId)->node->Add<ThemeVoteRow>());
        row->Bind(
            PackName::OneLine(entry.name), entry.icon ? Pictures::Load(entry.icon) : Picture{},
            [this, i] { Toggle(i, PackFeedback::Liked); }, [this, i] { Toggle(i, PackFeedback::Problem); });
    }
    const auto seen = static_cast<float>(std::clamp<std::size_t>(entries.size(), 1, RowsAtOnce));
    content->Parent()->Edit()->minimum.height = seen * (ThemeVoteRow::Height + Gap) - Gap;
}

// The same once more takes it back.
void ThemeFeedbackPanel::Toggle(std::size_t pack, PackFeedback vote) {
    if (pack >= votes.size()) return;
    votes[pack] = votes[pack] == vote ? PackFeedback::Fine : vote;
    rows[pack]->SetVote(votes[pack]);
}

void ThemeFeedbackPanel::Flush() {
    const std::vector<Entry> judged = std::exchange(entries, {});
    const std::vector<PackFeedback> verdicts = std::exchange(votes, {});
    const Ref<TovrikBackend> backend = TovrikBackend::Instance();
    for (std::size_t i = 0; backend && i < judged.size(); ++i)
        if (verdicts[i] != PackFeedback::Fine)
            backend->RateTheme(judged[i].itemId, judged[i].themeId, judged[i].name, judged[i].author,
                               verdicts[i] == PackFeedback::Liked);
}

}  // namespace tovrik
