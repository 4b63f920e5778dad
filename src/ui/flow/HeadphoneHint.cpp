#include "ui/flow/HeadphoneHint.h"

#include "core/audio/HeadphoneRoute.h"
#include "engine/device/AppPlatform.h"
#include "localization/Localized.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/dialogs/PopupQueue.h"

namespace tovrik {

void HeadphoneHint::ShowIfDue() {
    if (!AppPlatform::IsMobile || shown) return;
    const auto open = [] {
        if (shown) return PopupTurn::Skip;
        HeadphoneRoute::Poll();
        if (!HeadphoneRoute::OnSpeaker()) return PopupTurn::Skip;  // the next visit to the menu asks again
        shown = true;
        ConfirmDialog::Tell(std::string(TitleIcon) + " " + Localized::Get("headphones.title"),
                            Localized::Get("headphones.message"), Localized::Get("common.ok"));
        return IsShown<ConfirmDialog>() ? PopupTurn::Opened : PopupTurn::Skip;
    };
    PopupQueue::Enqueue("rappel ecouteurs", open, &IsShown<ConfirmDialog>);
}

}  // namespace tovrik
