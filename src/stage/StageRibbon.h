// A red and a blue ribbon that unroll across the stage at the start of a game between two teams.
#pragma once
#include "engine/scene/Component.h"
#include "engine/scene/Geometry3D.h"

namespace tovrik {

struct StageRibbonSettings {
    Ref<Node> red{}, blue{};  // bands that lie along +Z from their nodes
    Ref<Node> rollHead{};     // what is still rolled up
    float unrollSeconds = 0.9f, startDelay = 0.35f;
    float rollTurns = 3;
};

class StageRibbon final : public Component {
public:
    explicit StageRibbon(StageRibbonSettings s) : settings(s) {}

    static bool VersusNow();  // the game is one between teams
    void Show(bool versus);

private:
    void Created() override;
    void TakeRest();
    void SetVisible(bool isVisible);
    void SetProgress(float part);
    Routine<> Unroll();

    StageRibbonSettings settings;
    Vec3 redRest = Vec3::One, blueRest = Vec3::One;
    bool restTaken = false;
    Ref<Task> unrolling;
};

}  // namespace tovrik
