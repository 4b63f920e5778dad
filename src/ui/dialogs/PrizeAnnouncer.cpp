#include "ui/dialogs/PrizeAnnouncer.h"

#include "backend/TovrikTransac.h"
#include "localization/Localized.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/dialogs/PopupQueue.h"
#include "ui/progression/RokiBucksHUD.h"
#include "ui/toolkit/CoinText.h"
#include "ui/toolkit/RokiBucksCoinBurst.h"

namespace tovrik {

static const char* RefundKey(PrizeRefundReason reason) {
    switch (reason) {
        case PrizeRefundReason::NoWinner: return "prize.refundNoWinner";
        case PrizeRefundReason::Abandoned: return "prize.refundAbandoned";
        case PrizeRefundReason::Recovered: return "prize.refundRecovered";
        default: return "prize.refundLeft";
    }
}

void PrizeAnnouncer::ResetState() {
    won = {};
    refunded = {};
}

void PrizeAnnouncer::Install() {
    won = TovrikTransac::PrizeWon.On([](int amount) {
        Announce({"gain de mise", Localized::Get("prize.wonTitle"),
                  Localized::Format("prize.wonBody", CoinText(amount)), Localized::Get("prize.wonButton"), amount,
                  true});
    });
    refunded = TovrikTransac::PrizeRefunded.On([](int amount, PrizeRefundReason reason) {
        Announce({"remboursement de mise", Localized::Get("prize.refundTitle"),
                  Localized::Format(RefundKey(reason), CoinText(amount)), Localized::Get("common.ok"), amount, false});
    });
}

void PrizeAnnouncer::Announce(const Notice& notice) {
    const auto open = [notice] {
        ConfirmDialog::Tell(notice.title, notice.message, notice.caption);
        if (!IsShown<ConfirmDialog>()) return PopupTurn::Skip;
        Rect *root = nullptr, *target = nullptr;
        if (RokiBucksHUD::TryGetBurstTarget(root, target) || ConfirmDialog::TryGetMessageAnchor(root, target))
            RokiBucksCoinBurst::Play(root, root, target, notice.amount, {}, notice.hasSound);
        return PopupTurn::Opened;
    };
    PopupQueue::Enqueue(notice.name, open, &IsShown<ConfirmDialog>);
}

}  // namespace tovrik
