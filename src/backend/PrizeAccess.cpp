#include "backend/PrizeAccess.h"

#include "core/switches/SwitchText.h"

namespace tovrik {

bool PrizeAccess::Parse(std::string_view raw) { return ParseSwitch(raw); }

void PrizeAccess::Apply(bool isOpen) {
    if (isOpen == populationOpen) return;
    populationOpen = isOpen;
    Changed.Raise();
}

void PrizeAccess::ResetState() {
    populationOpen = false;
    Changed.Clear();
}

}  // namespace tovrik
