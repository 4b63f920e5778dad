#include "ui/flow/RegionTabUI.h"

#include "ui/toolkit/Look.h"

namespace tovrik {

RegionTabUI* RegionTabUI::AddTo(Parent regions) {
    const RegionTabParts parts = AddRegionTab(regions);
    auto* tab = parts.button->node->Add<RegionTabUI>();
    tab->parts = parts;
    return tab;
}

void RegionTabUI::Bind(const std::string& regionCode, const std::string& name, std::function<void()> onSelected) {
    code = regionCode;
    displayName = name;
    node->name = "Region_" + (code.empty() ? "auto" : code);
    parts.button->SetClick([chosen = std::move(onSelected)] {
        if (chosen) chosen();
    });
    WriteLabel();
}

void RegionTabUI::SetSelected(bool on) {
    isSelected = on;
    WriteLabel();
}

void RegionTabUI::SetCount(int value) {
    if (std::exchange(count, value) != value) WriteLabel();
}

void RegionTabUI::Relabel(const std::string& name) {
    if (std::exchange(displayName, name) != name) WriteLabel();
}

void RegionTabUI::WriteLabel() const {
    const Colour letters = isSelected ? Look::Panel::Text : Look::Panel::Muted;
    const bool isKnown = count >= 0;
    parts.back->SetTint(isSelected ? Look::Panel::Accent : Look::Panel::Inset);
    parts.name->SetText(displayName);
    parts.name->SetColour(letters);
    parts.pill->node->SetActive(isKnown);
    parts.pill->SetEnabled(isSelected);
    parts.count->SetText(isKnown ? std::to_string(count) : "");
    parts.count->SetColour(isSelected ? Colour() : letters);
    FitRegionName(parts, isKnown);
}

}  // namespace tovrik
