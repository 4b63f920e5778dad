// Where the player chooses what their character does when a take is revealed.
#pragma once
#include "core/choices/RevealAnimationPreference.h"
#include "core/choices/RevealAnimationsSeen.h"
#include "ui/progression/EffectPicker.h"

namespace tovrik {

class RevealAnimationPanel final : public EffectPicker<RevealAnimationPanel, RevealAnimationCatalog,
                                                       RevealAnimationPreference, RevealAnimationsSeen> {
public:
    static constexpr int SortingOrder = 29660;
    RevealAnimationPanel();

private:
    void OnSingletonAwake() override { node->name = "[RevealAnimationPanel]"; }
    void Preview(int index) override;
    void LogOwned() const override;
};

class RevealAnimationButton final : public CosmeticButton {
public:
    explicit RevealAnimationButton(Button* button);
};

}  // namespace tovrik
