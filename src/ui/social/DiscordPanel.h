// DiscordPanel: leads the player to the exclusive skin for joining the game's community on Discord, in two steps: log
// in, join the server. Where a build has no login of its own, the server's invitation opens in the browser instead.
#pragma once
#include <string>

#include "engine/scene/Event.h"
#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

class Button;
class Image;
class Label;

class DiscordPanel final : public OverlayPanel<DiscordPanel> {
public:
    static constexpr int SortingOrder = 29500, WallSortingOrder = 29900;
    static constexpr float UnlockVolume = 0.9f;
    DiscordPanel();

    static void Install();  // from now on the reward's fanfare sounds, also while the panel is closed
    static bool FlowSupported();
    static void Open();
    static void OpenOver(int sortingOrder);  // from a panel of that order
    static void OpenOrInvite();              // from walls: who has logged in needs the server, not this panel

private:
    struct Step {
        Label *title, *mark;
        Button* action;
    };
    void OnSingletonAwake() override;
    void Build() override;
    void ShowTexts() override;
    void Closed() override { changes = {}; }
    Step AddStep(Parent column, const char* name, const char* descriptionKey);
    void AddReward(Parent column);
    void ShowStep(const Step& step, bool isDone, const char* actionKey, bool isUsable) const;
    void OnRewardChanged();
    void LogIn();

    Step login{}, join{};
    Label *introLabel = nullptr, *statusLabel = nullptr;
    Button* verifyButton = nullptr;
    Subscription changes;  // of the service
    bool wasUnlocked = false;
};

}  // namespace tovrik
