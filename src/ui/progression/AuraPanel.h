// Where the player chooses what glows around their character.
#pragma once
#include "core/choices/AuraPreference.h"
#include "core/choices/AurasSeen.h"
#include "ui/progression/EffectPicker.h"

namespace tovrik {

class AuraPanel final : public EffectPicker<AuraPanel, AuraCatalog, AuraPreference, AurasSeen> {
public:
    static constexpr int SortingOrder = 29660;
    AuraPanel();

private:
    void OnSingletonAwake() override { node->name = "[AuraPanel]"; }
    void Preview(int index) override;
    void EndPreview() override;
    void LogOwned() const override;
};

class AuraButton final : public CosmeticButton {
public:
    explicit AuraButton(Button* button);

private:
    void Created() override;
};

}  // namespace tovrik
