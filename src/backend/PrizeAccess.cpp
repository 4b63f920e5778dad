#include "backend/PrizeAccess.h"

#include "backend/RokiBucks.h"
#include "core/switches/AdminAccess.h"
#include "core/switches/MetaFeatures.h"

namespace tovrik {

bool PrizeAccess::Available() {
    return MetaFeatures::Available() && RokiBucks::Available() && (isOn || AdminAccess::IsAdmin());
}

void PrizeAccess::Apply(bool isOpen) {
    if (!isFollowing) {
        isFollowing = true;
        const auto raise = [] { Changed.Raise(); };
        sources = {MetaFeatures::Changed.On(raise), RokiBucks::Changed.On(raise), AdminAccess::Changed.On(raise)};
    }
    ServerSwitch::Apply(isOpen);
}

void PrizeAccess::ResetState() {
    isFollowing = false;
    sources = {};
    ServerSwitch::ResetState();
}

}  // namespace tovrik
