#include "backend/PrizeAccess.h"

#include "backend/RokiBucks.h"
#include "core/switches/AdminAccess.h"
#include "core/switches/MetaFeatures.h"

namespace tovrik {

bool PrizeAccess::Available() {
    return MetaFeatures::Available() && RokiBucks::Available() && (populationOpen || AdminAccess::IsAdmin());
}

bool PrizeAccess::Parse(std::string_view raw) { return ParseSwitch(raw); }

void PrizeAccess::Apply(bool isOpen) {
    if (!isFollowing) {
        isFollowing = true;
        const auto raise = [] { Changed.Raise(); };
        sources = {MetaFeatures::Changed.On(raise), RokiBucks::Changed.On(raise), AdminAccess::Changed.On(raise)};
    }
    if (isOpen == populationOpen) return;
    populationOpen = isOpen;
    Changed.Raise();
}

void PrizeAccess::ResetState() {
    populationOpen = isFollowing = false;
    sources = {};
    Changed.Clear();
}

}  // namespace tovrik
