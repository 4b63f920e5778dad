#include "ui/progression/CosmeticPriceTag.h"

#include "backend/RokiBucksIcons.h"
#include "engine/base/Numbers.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

CosmeticPriceTag CosmeticPriceTag::Build(Parent footer) {
    constexpr float width = 200, coinSide = 40;
    CosmeticPriceTag tag;
    tag.button = Kit::AddPanelButton(
        footer, {.name = "Buy", .back = CreatorUi::Brand, .fore = CreatorUi::TextColor, .letters = 28},
        {.minimum = {.height = 64}});
    CreatorUi::SetWidth(tag.button, width);
    tag.label = tag.button->node->FindNode("Label")->Find<Label>();
    tag.coin = Add<Image>(tag.label->node->Parent(), "Coin", {.aspect = Aspect::Keep, .catchesPointer = false},
                          {.minimum = {coinSide, coinSide}, .preferred = {coinSide, coinSide}});
    tag.coin->node->SetIndex(0);
    tag.coin->SetEnabled(false);
    tag.button->node->SetActive(false);
    return tag;
}

void CosmeticPriceTag::Apply(int price, std::function<void()> onBuy) const {
    const bool isShown = price > 0 && onBuy;
    button->node->SetActive(isShown);
    button->SetClick(isShown ? std::move(onBuy) : [] {});
    if (!isShown) return;
    label->SetText(ToText(price));
    if (coin->IsEnabled()) return;
    const std::string icon = RokiBucksIcons::Currency();
    if (icon.empty()) return;
    coin->Edit()->picture = Pictures::Load(icon);
    coin->SetEnabled(true);
}

}  // namespace tovrik
