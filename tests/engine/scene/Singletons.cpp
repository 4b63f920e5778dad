#include "engine/scene/Scenes.h"
#include "engine/scene/Templates.h"
#include "tests/engine/scene/Fixture.h"

namespace tovrik {
namespace {

struct Music : PersistentSingleton<Music> {
    void OnSingletonAwake() override { SceneTest::trace += "awake "; }
    void Destroyed() override { SceneTest::trace += Exists() ? "still there " : "gone "; }
};

struct Services : SceneTest {
    ~Services() override {
        Templates::Reset();
        Scenes::Reset();
    }
};

TEST_F(Services, MadeOnFirstAccessAndKeptAcrossScenes) {
    EXPECT_FALSE(Music::Exists());
    Ref<Music> music = Music::Instance();
    EXPECT_EQ(trace, "awake ");
    EXPECT_EQ(music->node->name, "[Music]");
    EXPECT_EQ(Music::Instance(), music);
    w.ChangeScene("Next");
    EXPECT_TRUE(Music::Exists());

    music->node->Destroy();
    EXPECT_FALSE(Music::Exists());
    EXPECT_EQ(TakeTrace(), "awake gone ");
    EXPECT_TRUE(Music::Instance());
    EXPECT_EQ(trace, "awake ");
}

TEST_F(Services, ADuplicateDestroysItsWholeNode) {
    Node* parent = New();
    auto* first = parent->AddChild("placed in the scene")->Add<Music>();
    EXPECT_EQ(first->node->Parent(), w.scene->Parent()) << "it moves to the root";
    Ref<Node> second = New();
    second->Add<Probe>();
    TakeTrace();
    second->Add<Music>();
    EXPECT_FALSE(second);
    EXPECT_EQ(trace, "D X ") << "the duplicate itself never came to life";
    EXPECT_EQ(Music::Instance(), first);
}

TEST_F(Services, AnInactiveOneIsFoundAndWakesWhenActivated) {
    Node* hidden = New("hidden", false);
    auto* placed = hidden->Add<Music>();
    EXPECT_EQ(Music::Instance(), placed);
    EXPECT_EQ(trace, "");
    EXPECT_EQ(hidden->Parent(), w.scene);
    hidden->SetActive(true);
    EXPECT_EQ(trace, "awake ");
    EXPECT_EQ(hidden->Parent(), w.scene->Parent());
}

TEST_F(Services, ATemplateIsUsedWhenItCarriesTheService) {
    Templates::Register("UI/Music", [](Node* into) {
        into->AddChild("Cover");
        into->Add<Music>();
    });
    EXPECT_TRUE(Music::Instance()->node->Child("Cover"));
    EXPECT_EQ(Music::Instance()->node->name, "[Music]");

    Music::Instance()->node->Destroy();
    Templates::Register("UI/Music", [](Node* into) { into->AddChild("Cover"); });
    EXPECT_FALSE(Music::Instance()->node->Child("Cover"));
    EXPECT_TRUE(
        log.Has(LogLevel::Warning, "[Core] Le prefab UI/Music ne porte pas de Music : montage en code a la place."));
}

TEST_F(Services, NoneIsMadeWhileQuitting) {
    w.quitting = true;
    EXPECT_FALSE(Music::Instance());
    EXPECT_FALSE(Music::Exists());
    w.quitting = false;
    Ref<Music> music = Music::Instance();
    w.quitting = true;
    EXPECT_EQ(Music::Instance(), music);
}

TEST_F(Services, ScenesLoadByName) {
    Scenes::Register("01_Menu", [](Node* scene) { scene->AddChild("Screen")->Add<Probe>("menu"); });
    Scenes::Register("02_Room", [](Node*) { throw std::runtime_error("half built"); });
    auto changed = Scenes::ActiveChanged.On([](const std::string& name) { trace += "active:" + name + " "; });
    auto loaded = Scenes::Loaded.On([](const std::string& name) { trace += "loaded:" + name + " "; });
    EXPECT_FALSE(Scenes::Load("99_Nowhere"));
    EXPECT_FALSE(Scenes::IsLoading());

    Ref<Node> old = New(), kept = New();
    kept->SurviveSceneChange();
    EXPECT_TRUE(Scenes::Load("01_Menu"));
    EXPECT_TRUE(Scenes::IsLoading());
    EXPECT_TRUE(old);
    Tick();
    EXPECT_EQ(TakeTrace(), "menuC menuE active:01_Menu loaded:01_Menu menuS menuF menuL ");
    EXPECT_FALSE(old);
    EXPECT_TRUE(kept);
    EXPECT_FALSE(Scenes::IsLoading());
    EXPECT_EQ(Scenes::Active(), "01_Menu");

    EXPECT_TRUE(Scenes::Load("02_Room"));
    Tick();
    EXPECT_EQ(Scenes::Active(), "02_Room");
    EXPECT_TRUE(log.Has("scene 02_Room: half built"));
}

}  // namespace
}  // namespace tovrik
