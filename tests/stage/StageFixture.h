// A stage in memory: the cast of a game whose events the test raises.
#pragma once
#include "engine/interface/Interface.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Transform.h"
#include "stage/PlayerStage.h"
#include "tests/gameplay/RoundFixture.h"

namespace tovrik {

struct StageFixture : RoundFixture {
    Interface theInterface;
    Node* line = New("Line", {}, 180);
    PlayerStage* stage = nullptr;

    StageFixture() { Layers::Define("Character"); }

    Node* New(const char* name, Vec3 place, float turn = 0) {
        Node* node = scene.scene->AddChild(name);
        node->Transform().SetPosition(place);
        node->Transform().SetRotation(Quaternion::About(Vec3::Up, turn));
        return node;
    }
    // The local player "a", and others.
    void Join(const std::string& ids, const std::vector<TeamSide>& teams = {}) {
        for (const char id : ids) State().AddPlayer(Player(std::string(1, id), id == 'a'));
        State().StartGame(pack, 7, 2, nullptr, teams);
        round = scene.scene->AddChild("Round")->Add<RoundController>();
    }
    void Bring(PlayerStageSettings settings = {}) {
        settings.lineAnchor = line;
        stage = scene.scene->AddChild("Stage")->Add<PlayerStage>(std::move(settings));
        Pass(Step);
    }
    // They stand where they belong from the start.
    void BringAtOnce() { Bring({.spacing = 2, .playEntrance = false}); }
    Vec3 PlaceOf(const std::string& id) const { return stage->GetPerformer(id)->node->Transform().WorldPosition(); }
};

}  // namespace tovrik
