// What the player can still earn account XP with, and how far they are in their level.
#pragma once
#include "backend/PlayerProgress.h"
#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

class Image;
class Label;

// One objective: the next number of deeds that pays, and the way there.
class ObjectiveItem final : public Component {
public:
    static constexpr float Height = 112;
    static constexpr Colour Accent = Rgb(0x4A9EFA), Done = Rgb(0x5CCC73);
    void Bind(Objective objective, const char* labelKey) const;

private:
    void Created() override;
    Label *label = nullptr, *tier = nullptr, *count = nullptr, *reward = nullptr;
    Image* fill = nullptr;
};

class ObjectivesPanel final : public OverlayPanel<ObjectivesPanel> {
public:
    static constexpr int SortingOrder = 29500;
    ObjectivesPanel();
    using OverlayPanel::Show;

private:
    void Build() override;
    void ShowTexts() override;

    Label* level = nullptr;
    Image* fill = nullptr;
    std::array<ObjectiveItem*, PlayerProgress::ObjectiveCount> rows{};
};

}  // namespace tovrik
