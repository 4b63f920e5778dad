#include "ui/progression/SkinPanel.h"

#include "core/choices/SkinsSeen.h"
#include "engine/base/Numbers.h"
#include "ui/game/PlayerPortraits.h"
#include "ui/progression/CharacterCarousel.h"
#include "ui/progression/CosmeticCellUI.h"
#include "ui/progression/SkinUnlockOffer.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

SkinPanel::SkinPanel()
    : CosmeticPicker(this, SortingOrder,
                     {.title = "skins.title", .intro = "skins.intro", .icon = "Shirt", .colour = Look::Candy}) {}

void SkinPanel::Show() {
    if (const Ref<SkinPanel> panel = Instance()) panel->SetOpen(true);
}

void SkinPanel::Build() {
    CosmeticPicker::Build();
    unlockButton =
        Kit::AddPanelButton(footer, {.name = "Unlock", .back = Look::Panel::Amber, .fore = Look::Ink, .letters = 26},
                            {.minimum = {.height = 64}});
    CreatorUi::SetWidth(unlockButton, 380);
    unlockButton->node->SetIndex(0);
}

// ---- The characters ----

std::vector<int> SkinPanel::Order() const {
    std::vector<int> order;
    const SkinCatalog* skins = SkinCatalog::Instance();
    if (!skins) return order;
    for (int i = 0; i < skins->ExclusiveCount(); ++i) order.push_back(SkinCatalog::ExclusiveIndexBase + i);
    for (int i = 0; i < skins->Count(); ++i) order.push_back(i);
    return order;
}

const Cosmetic* SkinPanel::EntryAt(int index) const {
    const SkinCatalog* skins = SkinCatalog::Instance();
    return skins ? skins->EntryAt(index) : nullptr;
}

bool SkinPanel::IsUnlocked(int index) const {
    const SkinCatalog* skins = SkinCatalog::Instance();
    return skins && skins->IsUnlocked(index);
}

std::string SkinPanel::WhyLocked(int index) const { return SkinLockLabel::For(SkinCatalog::Instance(), index); }
void SkinPanel::MarkAllSeen() { SkinsSeen::MarkAllSeen(); }

// ---- What is seen ----

Vec2 SkinPanel::CellSize() const { return SkinCellUI::Size; }

CosmeticCellUI* SkinPanel::AddCell(Parent list, int index) {
    auto* cell = AddRect(list, "Skin")->node->Add<SkinCellUI>();
    cell->Bind(PlayerPortraits::For(index), ToText(cell->node->Index() + 1), [this, index] { Pick(index); });
    return cell;
}

void SkinPanel::ShowOffer(int index) {
    const SkinCatalog* skins = SkinCatalog::Instance();
    const bool isThere = index >= 0 && SkinUnlockOffer::Exists(skins, index);
    unlockButton->node->SetActive(isThere);
    if (!isThere) return;
    Kit::SetCaption(unlockButton, SkinUnlockOffer::Label(skins, index));
    unlockButton->SetClick([this, skins, index] {
        if (!SkinUnlockOffer::Exists(skins, index)) return ShowTexts();
        if (SkinUnlockOffer::Run(skins, index)) Close();
    });
}

// ---- On the menu's character, who follows the choice ----

void SkinPanel::Choose(int index) {
    if (Chosen() == index) return CharacterCarousel::StopBrowsing();  // back from a locked one
    CharacterPreference::Choose(index);
}

void SkinPanel::Preview(int index) {
    if (!IsUnlocked(index)) CharacterCarousel::Browse(index);
}

void SkinPanel::EndPreview() { CharacterCarousel::StopBrowsing(); }

// ---- The way here ----

SkinPanelButton::SkinPanelButton(Button* button)
    : CosmeticButton(button, {.open = &SkinPanel::Show,
                              .hasChoice =
                                  [] {
                                      const SkinCatalog* skins = SkinCatalog::Instance();
                                      return skins && skins->Total() > 0;
                                  },
                              .countUnseen = &SkinsSeen::UnseenCount,
                              .seen = &SkinsSeen::Changed}) {}

}  // namespace tovrik
