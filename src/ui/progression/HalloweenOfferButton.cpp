#include "ui/progression/HalloweenOfferButton.h"

#include "backend/TovrikTransac.h"
#include "core/switches/HalloweenOffer.h"
#include "core/switches/MetaFeatures.h"
#include "localization/Localized.h"
#include "ui/dialogs/PlaytestPopup.h"

namespace tovrik {

void HalloweenOfferButton::Created() {
    button->SetClick(&PlaytestPopup::ShowHalloweenOffer);
    for (Event<>* event :
         {&ShopCatalog::Changed, &RokiBucks::Changed, &MetaFeatures::Changed, &Localized::LocaleChanged})
        OnUntilDestroyed(*event, [this] { Refresh(); });
    Refresh();
}

void HalloweenOfferButton::Refresh() {
    if (!catalogAsked && MetaFeatures::Available() && !ShopCatalog::Resolved())
        if (const Ref<TovrikTransac> shop = TovrikTransac::Instance()) {
            catalogAsked = true;
            shop->RefreshCatalog();
        }
    button->node->SetActive(HalloweenOffer::Visible());
    PaintTimer();
}

void HalloweenOfferButton::PaintTimer() const {
    const std::string left = HalloweenOffer::TimeLeftLabel();
    timerLabel->node->Parent()->SetActive(!left.empty());
    timerLabel->SetText(left);
}

void HalloweenOfferButton::Frame() {
    tick += world->realDelta;
    if (tick < 1) return;
    tick = 0;
    if (HalloweenOffer::Visible())
        PaintTimer();
    else
        Refresh();
}

}  // namespace tovrik
