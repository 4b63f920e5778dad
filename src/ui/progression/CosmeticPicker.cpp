#include "ui/progression/CosmeticPicker.h"

#include "backend/DiscordReward.h"
#include "backend/PlayerProgress.h"
#include "backend/ReferralReward.h"
#include "backend/RokiBucks.h"
#include "core/choices/Cosmetic.h"
#include "ui/progression/CosmeticCellUI.h"
#include "ui/progression/CosmeticStore.h"
#include "ui/progression/RokiBucksHUD.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"
#include "ui/toolkit/SideMargin.h"

namespace tovrik {

// Beside the panel there is room for the character that shows what is chosen.
static constexpr float CharacterWidth = 620;

CosmeticPicker::CosmeticPicker(Component* itself, int order, const Texts& texts)
    : Overlay(itself, {.order = order, .window = {Width + CharacterWidth, Height}, .closesOnSceneChange = true}),
      texts(texts) {}

void CosmeticPicker::Build() {
    AddBackdrop(true, CreatorUi::Clear);
    Rect* window = Kit::AddPanel(canvas, "Window", {}, At(Align::Right, {Width, Height}, {-SideMargin(), 0}));
    auto* column = Add<Column>(window, "Column", {.padding = {28, 28, 24, 24}, .spacing = 14, .expand = Axes::Width},
                               {.at = Fill()});
    Kit::Localise(Kit::AddPanelTitle(column, texts.icon, texts.colour, texts.title));
    RokiBucksHUD::AddTo(window, At(Align::TopRight, {300, 60}, {-28, -24}));
    intro = CreatorUi::NewLabel("Intro", column, "", 24, CreatorUi::Muted, 56);
    auto* area =
        Add<ScrollView>(column, "Items", {.sensitivity = 32}, {.minimum = {.height = 420}, .flexible = {.height = 1}});
    grid = area->content;
    footer = Add<Row>(column, "Footer", {.spacing = 12, .align = Align::Right}, {.minimum = {.height = 64}});
    priceTag = CosmeticPriceTag::Build(footer);
    Button* close = Kit::Localise(
        Kit::AddPanelButton(footer, {.text = "common.close", .name = "Close", .back = CreatorUi::Accent, .letters = 26},
                            {.minimum = {.height = 64}}));
    CreatorUi::SetWidth(close, 200);
    close->SetClick([this] { Close(); });

    canvas->OnUntilDestroyed(TovrikTransac::PurchaseStateChanged, [this] { ShowPrice(); });
    canvas->OnUntilDestroyed(RokiBucks::Changed, [this] { OnOwnershipChanged(); });
    canvas->OnUntilDestroyed(DiscordReward::Changed, [this] { OnOwnershipChanged(); });
    canvas->OnUntilDestroyed(ReferralReward::Changed, [this] { OnOwnershipChanged(); });
    canvas->OnUntilDestroyed(PlayerProgress::LevelChanged, [this] { OnOwnershipChanged(); });
}

void CosmeticPicker::AddCells() {
    const std::vector<int> order = Order();
    if (order.empty()) return;
    constexpr float spacing = 12;
    grid->Also<Grid>({.cell = CellSize(), .spacing = {spacing, spacing}});
    for (const int index : order) cells.push_back({index, AddCell(grid, index)});
}

// ---- Opening and closing ----

void CosmeticPicker::Opened() {
    if (const Ref<TovrikTransac> shop = TovrikTransac::Instance()) shop->RefreshCatalog();
    if (cells.empty()) AddCells();
    offered = -1;
    WearBought();
    ShowStates();
    ShowTexts();
    MarkAllSeen();
    LogOwned();
    TellRoom();
}

void CosmeticPicker::Closed() {
    offered = -1;
    EndPreview();
    TellRoom();
}

void CosmeticPicker::TellRoom() const { Covers.Raise(IsOpen() ? (Width + SideMargin()) / canvas->rect->Size().x : 0); }

// ---- What is seen ----

void CosmeticPicker::ShowStates() const {
    const int chosen = Chosen();
    for (const Cell& cell : cells) {
        const bool isUnlocked = IsUnlocked(cell.index);
        cell.look->SetState(cell.index == chosen, isUnlocked);
        cell.look->SetOffered(cell.index == offered && !isUnlocked);
    }
}

void CosmeticPicker::ShowTexts() {
    const bool isLocked = offered >= 0 && !IsUnlocked(offered);
    intro->SetText(isLocked ? WhyLocked(offered) : Localized::Get(texts.intro));
    intro->SetColour(isLocked ? CreatorUi::Amber : CreatorUi::Muted);
    ShowOffer(offered);
    ShowPrice();
}

void CosmeticPicker::ShowPrice() {
    priceTag.Apply(PriceOf(offered), [this] { Buy(); });
    const Ref<TovrikTransac> shop = TovrikTransac::Instance();
    Kit::SetUsable(priceTag.button, !shop || !shop->PurchaseInFlight());
}

int CosmeticPicker::PriceOf(int index) const {
    const Cosmetic* entry = index >= 0 ? EntryAt(index) : nullptr;
    return entry && entry->canBuy && !IsUnlocked(index) ? CosmeticStore::PriceOf(ItemType(), entry->Id()) : 0;
}

// ---- Choosing ----

void CosmeticPicker::Pick(int index) {
    if (!EntryAt(index)) return;
    const bool isOwn = IsUnlocked(index);
    offered = isOwn || index == awaiting ? -1 : index;  // nothing is sold twice
    if (isOwn) {
        awaiting = -1;
        Choose(index);
    }
    Preview(index);
    ShowStates();
    ShowTexts();
}

void CosmeticPicker::Buy() {
    if (PriceOf(offered) == 0) return ShowPrice();
    const Cosmetic* entry = EntryAt(offered);
    CosmeticStore::Buy(ItemType(), entry->Id(), entry->Label(),
                       WhileAlive(canvas, [this, bought = offered](PurchaseResult result) {
                           if (result != PurchaseResult::Success) return;
                           awaiting = bought;
                           if (offered == bought) offered = -1;
                           OnOwnershipChanged();
                       }));
}

void CosmeticPicker::OnOwnershipChanged() {
    WearBought();
    if (!IsOpen()) return;
    ShowStates();
    ShowTexts();
    MarkAllSeen();
}

// Also when the panel has been closed meanwhile.
void CosmeticPicker::WearBought() {
    if (awaiting < 0 || !IsUnlocked(awaiting)) return;
    const int bought = std::exchange(awaiting, -1);
    Choose(bought);
    if (IsOpen()) Preview(bought);
}

}  // namespace tovrik
