// The dialog in which an administrator chooses where a published pack is pinned, or no longer pinned. It changes
// nothing itself: whoever asks is told the choice.
//     ThemePinPanel::Ask("Farmyard Choir", {{"Popular packs", true}, {"Animals", false}}, 1, [](int place) { ... });
#pragma once
#include <string>
#include <vector>

#include "engine/interface/Widgets.h"
#include "engine/scene/Callback.h"
#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

struct PinChoice {
    std::string Label;
    bool Pinned = false;  // there already
};

class ThemePinPanel final : public OverlayPanel<ThemePinPanel> {
public:
    static constexpr int SortingOrder = 29850;
    using Chosen = Callback<void(int place)>;  // among the choices; called only when the player confirms

    ThemePinPanel()
        : OverlayPanel(
              {.order = SortingOrder, .window = {Width, Height}, .fadeIn = 0.12, .closesOnSceneChange = true}) {}

    // Nothing opens without choices. Who asks while it is open takes its place.
    static void Ask(const std::string& packName, std::vector<PinChoice> choices, int preselected, Chosen chosen);

    int Selected() const { return destination ? destination->Chosen() : 0; }
    void Validate();

private:
    static constexpr float Width = 760, Height = 400;
    void Build() override;
    void ShowTexts() override;
    void Closed() override;
    void ShowState() const;

    Label *titleLabel = nullptr, *stateLabel = nullptr;
    DropDown* destination = nullptr;
    Button* validateButton = nullptr;

    std::string name;
    std::vector<PinChoice> choices;
    Chosen validated;
};

}  // namespace tovrik
