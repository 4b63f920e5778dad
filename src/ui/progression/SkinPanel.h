// Where the player chooses who to be.
#pragma once
#include "core/choices/CharacterPreference.h"
#include "ui/progression/CosmeticButton.h"
#include "ui/progression/CosmeticPicker.h"

namespace tovrik {

class SkinPanel final : public PersistentSingleton<SkinPanel>, public CosmeticPicker {
public:
    static constexpr int SortingOrder = 29670;
    SkinPanel();
    static void Show();

private:
    void OnSingletonAwake() override { node->name = "[SkinPanel]"; }
    void Build() override;
    std::vector<int> Order() const override;  // the exclusive ones first
    const Cosmetic* EntryAt(int index) const override;
    const char* ItemType() const override { return SkinCatalog::InventoryItemType; }
    bool IsUnlocked(int index) const override;
    std::string WhyLocked(int index) const override;
    int Chosen() const override { return CharacterPreference::Chosen(); }
    void Choose(int index) override;
    void MarkAllSeen() override;
    Vec2 CellSize() const override;
    CosmeticCellUI* AddCell(Parent list, int index) override;
    void ShowOffer(int index) override;
    void Preview(int index) override;
    void EndPreview() override;

    Button* unlockButton = nullptr;
};

class SkinPanelButton final : public CosmeticButton {
public:
    explicit SkinPanelButton(Button* button);
};

}  // namespace tovrik
