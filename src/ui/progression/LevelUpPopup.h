// Each skin that a new level opens is shown in the lobby, over the middle of the stage, and can be worn at once. What
// was opened elsewhere waits until its player sees the lobby.
#pragma once
#include <vector>

#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

class Image;
class Label;

class LevelUpPopup final : public OverlayPanel<LevelUpPopup> {
public:
    static constexpr int SortingOrder = 29700;
    LevelUpPopup() : OverlayPanel({.order = SortingOrder, .leavesEscape = true}) {}
    static void Install() { Instance(); }  // once the first scene has loaded

private:
    void OnSingletonAwake() override;
    void Build() override;
    void ShowTexts() override;

    void OnLevelChanged(int before, int after);
    Routine<> EnterLobby();
    void ShowNext();
    void Equip();
    void PlayEntrance();

    Rect* card = nullptr;
    Image* portrait = nullptr;
    Label* title = nullptr;
    std::vector<int> pending;  // skins, the oldest first
    int shown = -1;
};

}  // namespace tovrik
