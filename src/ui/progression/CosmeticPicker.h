// CosmeticPicker: the panels in which the player chooses who to be, what to wear and how to enter the stage. They are
// one design; SkinPanel, AuraPanel and RevealAnimationPanel tell it what there is to choose from.
//
// What is unlocked is chosen at a touch. What is locked says why, and offers what can be done about it. The menu's
// character shows either at once, so the panel leaves room for it.
#pragma once
#include <string>
#include <vector>

#include "engine/interface/Layout.h"
#include "ui/progression/CosmeticPriceTag.h"
#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

struct Cosmetic;
class CosmeticCellUI;
enum class PurchaseResult : std::uint8_t;

class CosmeticPicker : public Overlay {
public:
    static constexpr float Width = 980, Height = 820;

    // How much of the screen's width is covered on the right, in parts of it: 0 once none is open.
    static inline Event<float> Covers;

    void Pick(int index);  // of its catalogue

protected:
    struct Texts {
        const char *title, *intro;
        const char* icon;  // before the title
        Colour colour;     // of that
    };
    CosmeticPicker(Component* itself, int order, const Texts& texts);

    // ---- What there is to choose from, by its index in the catalogue; there may be no catalogue ----
    virtual std::vector<int> Order() const = 0;            // as it is shown
    virtual const Cosmetic* EntryAt(int index) const = 0;  // may be none
    virtual const char* ItemType() const = 0;              // under which the shop sells it
    virtual bool IsUnlocked(int index) const = 0;
    virtual std::string WhyLocked(int index) const = 0;
    virtual int Chosen() const = 0;
    virtual void Choose(int index) = 0;
    virtual void MarkAllSeen() = 0;
    virtual void LogOwned() const {}

    virtual Vec2 CellSize() const = 0;
    virtual CosmeticCellUI* AddCell(Parent list, int index) = 0;
    virtual void ShowOffer(int) {}  // what else the player can do to get it; below 0: nothing is on offer

    // ---- On the menu's character ----
    virtual void Preview(int index) = 0;  // if it is unlocked, it is chosen by now
    virtual void EndPreview() {}

    void Build() override;
    void ShowTexts() override;
    void Opened() override;
    void Closed() override;
    void ScreenChanged() override { TellRoom(); }
    void OnOwnershipChanged();  // for the events that tell of it

    Row* footer = nullptr;

private:
    void AddCells();
    void ShowStates() const;
    void ShowPrice();
    int PriceOf(int index) const;  // 0: it isn't for sale, or no longer
    void Buy();
    void WearBought();
    void TellRoom() const;

    const Texts texts;
    struct Cell {
        int index;
        CosmeticCellUI* look;
    };
    std::vector<Cell> cells;
    Rect* grid = nullptr;
    Label* intro = nullptr;
    CosmeticPriceTag priceTag;
    int offered = -1;   // the locked item that was touched last
    int awaiting = -1;  // bought, but not in the inventory yet
};

}  // namespace tovrik
