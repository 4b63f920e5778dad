#include "ui/progression/RokiBucksHUD.h"

#include "backend/RokiBucks.h"
#include "backend/RokiBucksIcons.h"
#include "backend/TovrikTransac.h"
#include "core/session/GameSession.h"
#include "core/switches/MetaFeatures.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/RectTweens.h"
#include "engine/scene/World.h"
#include "localization/Localized.h"
#include "ui/toolkit/CoinText.h"
#include "ui/toolkit/CountUp.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

RokiBucksHUD* RokiBucksHUD::AddTo(Parent parent, const Place& at) {
    // What counts is painted in every frame: it has a canvas of its own.
    Canvas* canvas = AddCanvas(AddRect(parent, "Balance", {.at = at, .blocksPointers = false})->node, "Canvas",
                               {.order = parent.node->Find<Canvas>(In::Parents)->Get().order});
    const std::string icon = RokiBucksIcons::Currency();
    const Vec2 side{at.pivot.x, 0.5f};
    Label* label = Kit::AddChip(canvas, "Chip",
                                {.text = "0", .picture = icon.empty() ? Picture{} : Pictures::Load(icon), .size = 38},
                                {.at = {.anchorMin = side, .anchorMax = side, .pivot = side}});
    return canvas->node->Add<RokiBucksHUD>(label);
}

void RokiBucksHUD::Created() {
    OnUntilDestroyed(RokiBucks::Changed, [this] { Refresh(); });
    OnUntilDestroyed(Localized::LocaleChanged, [this] {
        shown = -1;  // the same amount is written in another way
        Refresh();
    });
    OnUntilDestroyed(GameSession::LocalIdentityChanged, &RokiBucksHUD::Read);
    OnUntilDestroyed(MetaFeatures::Changed, [this] {
        Refresh();
        Read();
    });
    Refresh();
    Read();
}

void RokiBucksHUD::Read() {
    if (const Ref<TovrikTransac> wallet = TovrikTransac::Instance()) wallet->RefreshWallet();
}

void RokiBucksHUD::Refresh() {
    const bool isKnown = MetaFeatures::Available() && RokiBucks::Resolved() && RokiBucks::Available();
    label->rect->Parent()->node->SetActive(isKnown);
    if (isKnown) ShowAmount(RokiBucks::Balance());
}

void RokiBucksHUD::ShowAmount(int balance) {
    if (balance == shown) return;
    const int before = std::exchange(shown, balance);
    const auto show = [this](int amount) { label->SetText(AmountText(amount)); };
    if (counting) counting->Kill();
    if (before < balance || !label->node->IsActive()) return show(balance);
    counting = CountUp(label, {.from = before, .to = balance, .seconds = DebitCountSeconds, .ease = Ease::OutQuad},
                       [show](int amount, float) { show(amount); });
    if (punch) punch->Complete();
    punch = PunchScale(label->rect, Vec2{0.18f, 0.18f},
                       {.seconds = 0.35, .vibrations = 6, .elasticity = 0.6f, .realTime = true});
}

bool RokiBucksHUD::TryGetBurstTarget(Rect*& root, Rect*& target) {
    root = target = nullptr;
    const RokiBucksHUD* hud = world->Find<RokiBucksHUD>();
    if (!hud || !hud->label->node->IsActive()) return false;
    Rect* const chip = hud->label->rect->Parent();
    const Node* coin = chip->node->Child("Picture");
    target = coin ? coin->rect : chip;
    for (root = chip; root->Parent();) root = root->Parent();
    return true;
}

}  // namespace tovrik
