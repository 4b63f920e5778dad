#include "ui/progression/ObjectivesPanel.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Format.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Shapes.h"
#include "localization/RtlTextHook.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

namespace {

namespace P = Look::Panel;

constexpr Vec2 Window{900, 912};
constexpr float Side = 22;  // from a row's ends to its texts

struct Shown {
    Objective objective;
    const char *name, *key;
};
constexpr std::array<Shown, PlayerProgress::ObjectiveCount> Order{
    {{Objective::PlayGame, "Row_PlayGame", "objectives.played"},
     {Objective::WinGame, "Row_WinGame", "objectives.win"},
     {Objective::WinRound, "Row_WinRound", "objectives.roundwin"},
     {Objective::ApplyMalus, "Row_ApplyMalus", "objectives.malus"},
     {Objective::PublishPack, "Row_PublishPack", "objectives.publish"}}};

// Returns what fills it.
Image* AddBar(Parent parent, const RectSettings& where) {
    constexpr float height = 16;
    RectSettings settled = where;
    settled.clips = true;
    settled.clipRadius = height / 2;
    Rect* track = AddRect(parent, "Bar", settled);
    Add<Image>(track, "Track", {.tint = Rgb(0xFFFFFF, 0.1f), .catchesPointer = false}, {.at = Fill()});
    return Add<Image>(
        track, "Fill",
        {.picture = Shapes::RoundedBox(int(height / 2)), .tint = ObjectiveItem::Accent, .catchesPointer = false},
        {.at = {.anchorMin = {0, 0}, .anchorMax = {0, 1}, .sizeDelta = {}}});
}

// Who reads from the right finds what comes first there. As wide as its words, whichever direction they have
// themselves.
void PutAt(Vec2 corner, Label* label, float most) {
    const Locale* locale = Localized::Current();
    if (locale && locale->isRightToLeft) corner.x = 1 - corner.x;
    const float width = std::min(std::ceil(label->PreferredSize().x) + 2, most);
    label->Edit()->align = {corner.x, 0.5f};
    label->rect->Edit()->at = At(corner, {width, 40}, {corner.x > 0.5f ? -Side : Side, corner.y > 0.5f ? -8.0f : 6.0f});
}

void ShowPart(Image* fill, float part) { fill->rect->Edit()->at.anchorMax.x = std::clamp(part, 0.0f, 1.0f); }

}  // namespace

// ---- One objective ----

void ObjectiveItem::Created() {
    node->rect->Edit()->minimum.height = Height;
    node->rect->Also<Image>({.picture = Shapes::RoundedBox(18), .tint = P::Inset, .catchesPointer = false});
    label = Kit::AddText(node, "", 28, {}, {.colour = P::Text});
    tier = Kit::AddText(node, "", 30, {}, {.colour = Accent});
    count = Kit::AddText(node, "", 22, {}, {.colour = P::Muted});
    reward = Kit::AddText(node, "", 22, {}, {.colour = P::Muted});
    for (Label* text : {label, tier, count, reward}) RtlTextHook::Equip(text);  // measured as they will be drawn
    fill = AddBar(
        node,
        {.at = {.anchorMin = {0, 0.5f}, .anchorMax = {1, 0.5f}, .position = {0, -4}, .sizeDelta = {-2 * Side, 16}}});
}

void ObjectiveItem::Bind(Objective objective, const char* labelKey) const {
    const auto& tiers = PlayerProgress::Tiers;
    const int done = PlayerProgress::CountOf(objective), next = PlayerProgress::NextTier(objective);
    const bool isOver = next == 0;
    const auto place = std::ranges::find(tiers, next) - tiers.begin();
    const int before = isOver || place == 0 ? 0 : tiers[static_cast<std::size_t>(place - 1)];
    label->SetText(Localized::Get(labelKey));
    tier->SetText(isOver ? Localized::Get("objectives.done") : Format("x{0}", next));
    tier->SetColour(isOver ? Done : Accent);
    count->SetText(isOver ? Localized::Format("objectives.allDone", done) : Format("{0} / {1}", done, next));
    reward->SetText(
        isOver ? "" : Localized::Format("objectives.reward", PlayerProgress::TierXp[static_cast<std::size_t>(place)]));
    PutAt(Align::TopLeft, label, 530);
    PutAt(Align::TopRight, tier, 230);
    PutAt(Align::BottomLeft, count, 400);
    PutAt(Align::BottomRight, reward, 360);
    fill->SetTint(isOver ? Done : Accent);
    ShowPart(fill, isOver ? 1 : static_cast<float>(done - before) / static_cast<float>(next - before));
}

// ---- All of them ----

ObjectivesPanel::ObjectivesPanel()
    : OverlayPanel(
          {.order = SortingOrder, .matchHeight = 0.5f, .window = Window, .fadeIn = 0.16, .closesOnSceneChange = true}) {
}

void ObjectivesPanel::Build() {
    AddBackdrop(true);
    Rect* window = Kit::AddPanel(canvas, "Panel", {}, {.sizeDelta = Window});
    auto* column = Add<Column>(window, "Column", {.padding = {32, 32, 28, 28}, .spacing = 14, .expand = Axes::Width},
                               {.at = Fill()});
    Kit::Localise(Kit::AddPanelTitle(column, "Target", Look::Sun, "objectives.title"));
    level = CreatorUi::NewLabel("Level", column, "", 26, P::Muted, 36);
    fill = AddBar(column, {.minimum = {.height = 16}, .preferred = {.height = 16}});
    for (std::size_t i = 0; i < Order.size(); ++i) rows[i] = AddRect(column, Order[i].name)->node->Add<ObjectiveItem>();
    Kit::Localise(Kit::AddPanelButton(column, {.text = "common.back", .name = "Back", .letters = 28},
                                      {.minimum = {.height = 84}}))
        ->SetClick([this] { Close(); });
}

void ObjectivesPanel::ShowTexts() {
    const int into = PlayerProgress::XpIntoLevel();
    level->SetText(Localized::Format("objectives.level", PlayerProgress::Level(), into, PlayerProgress::XpPerLevel));
    ShowPart(fill, static_cast<float>(into) / PlayerProgress::XpPerLevel);
    for (std::size_t i = 0; i < Order.size(); ++i) rows[i]->Bind(Order[i].objective, Order[i].key);
}

}  // namespace tovrik
