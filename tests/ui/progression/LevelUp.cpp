#include "backend/PlayerProgress.h"
#include "core/choices/CharacterPreference.h"
#include "engine/device/Keys.h"
#include "tests/ui/flow/FlowFixture.h"
#include "ui/progression/LevelUpPopup.h"
#include "ui/progression/ObjectivesPanel.h"

namespace tovrik {
namespace {

struct LevelUp : FlowFixture {
    static constexpr int Skin = 5;  // which the fifth level opens
    LevelUp() { LevelUpPopup::Install(); }
    void Enter(const char* scene) {
        Scenes::LoadNow(scene);
        Pass(0.6);
    }
    static void ReachLevel(int level) { PlayerProgress::AdoptXp((level - 1) * PlayerProgress::XpPerLevel); }
    void PressOn(const char* name) { Press(LevelUpPopup::Instance()->node->FindNode(name)->Find<Button>()); }
};

TEST_F(LevelUp, WaitsForTheLobbyWithItsSkin) {
    Enter(SceneNames::Results);
    ReachLevel(6);
    PlayerProgress::LevelChanged.Raise(1, 6);  // told twice
    Pass(1);
    EXPECT_FALSE(IsShown<LevelUpPopup>());

    Enter(SceneNames::Lobby);
    ASSERT_TRUE(IsShown<LevelUpPopup>());
    PressOn("Equip");
    EXPECT_EQ(CharacterPreference::Chosen(), Skin);
    EXPECT_FALSE(IsShown<LevelUpPopup>());
    PlayerProgress::Forget();
    EXPECT_FALSE(IsShown<LevelUpPopup>()) << "a level that goes down opens nothing";
}

TEST_F(LevelUp, LiesOverNoGameAndKeepsNoKey) {
    Enter(SceneNames::Lobby);
    ReachLevel(5);
    ASSERT_TRUE(IsShown<LevelUpPopup>()) << "at once: this is the lobby";
    ObjectivesPanel::Show();
    Keyboard::Press(Key::Escape);
    Pass(0.05);
    EXPECT_FALSE(IsShown<ObjectivesPanel>()) << "the key is for what lies below the card";
    EXPECT_TRUE(IsShown<LevelUpPopup>());
    Enter(SceneNames::Game);
    EXPECT_FALSE(IsShown<LevelUpPopup>());
}

TEST_F(LevelUp, ObjectivesShowTheWayToTheNextTier) {
    const struct {
        int deeds;
        const char *tier, *count, *reward;
        float part;
    } cases[] = {{0, "x1", "0 / 1", "+100 XP", 0},
                 {4, "x5", "4 / 5", "+250 XP", 0.5f},
                 {41, "Complete", "41 – all done!", "", 1}};
    for (const auto& [deeds, tier, count, reward, part] : cases) {
        while (PlayerProgress::CountOf(Objective::WinGame) < deeds) PlayerProgress::Record(Objective::WinGame);
        ObjectivesPanel::Show();
        Pass(0.05);
        const Node* row = world.FindNode("Row_WinGame");
        std::vector<std::string> texts;
        for (const Label* label : row->FindAll<Label>(In::Children)) texts.push_back(label->Text());
        EXPECT_EQ(texts, (std::vector<std::string>{"Win games", tier, count, reward}));
        EXPECT_FLOAT_EQ(row->FindNode("Fill")->rect->Get().at.anchorMax.x, part);
        ObjectivesPanel::Instance()->Close();
    }
}

}  // namespace
}  // namespace tovrik
