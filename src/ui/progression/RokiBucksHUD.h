// The player's balance on a screen of the menu: shown while there is a wallet. It counts down what is paid; what is won
// flies to it as coins.
#pragma once
#include "engine/interface/Widgets.h"
#include "engine/scene/Tween.h"

namespace tovrik {

class RokiBucksHUD final : public Component {
public:
    static constexpr double DebitCountSeconds = 0.9;

    static RokiBucksHUD* AddTo(Parent parent, const Place& at);  // as wide as its number needs, from the pivot

    // For RokiBucksCoinBurst: the screen that shows the balance, and its coin. False, and none, where nobody sees one.
    static bool TryGetBurstTarget(Rect*& root, Rect*& target);

    explicit RokiBucksHUD(Label* l) : label(l) {}

private:
    void Created() override;
    void Refresh();
    void ShowAmount(int balance);
    static void Read();

    Label* const label;
    int shown = -1;  // none yet
    Ref<Tween> counting, punch;
};

}  // namespace tovrik
