// What is asked and heard above the lobby's packs.
#include "audio/WavCodec.h"
#include "core/audio/AudioManager.h"
#include "engine/device/Keys.h"
#include "networking/EmptyWorkshop.h"
#include "tests/ui/flow/LobbyFixture.h"
#include "themes/ThemeBanMemory.h"
#include "ui/themes/PackFeedbackPanel.h"
#include "ui/themes/ThemePreviewPanel.h"

namespace tovrik {
namespace {

struct PackPopups : LobbyFixture {
    PackPopups() { AudioManager::Instance(); }
    SoundThemeRef Pack(std::initializer_list<const char*> sounds) {
        const ByteList wav = WavCodec::Encode(AudioSamples::Make(std::vector<float>(8000, 0.5f), 8000));
        std::vector<SoundReferenceRef> all{nullptr, std::make_shared<SoundReference>("silent")};
        std::filesystem::create_directories(folder);
        for (const char* id : sounds) {
            const Path file = folder / (std::string(id) + ".wav");
            EXPECT_TRUE(Files::Replace(file, wav));
            all.push_back(std::make_shared<SoundReference>());
            all.back()->BindExternalFile(file, id, id, 0.5f);
        }
        return SoundTheme::CreateExternal("pack", "<b>Farm", "x", all, nullptr, "7");
    }
    static void Escape() {
        Keyboard::Press(Key::Escape);
        RunFrame(0.01);
        Keyboard::BeginFrame();
        Keyboard::Release(Key::Escape);
        RunFrame(0.01);
    }
    static void Hear() {  // what a worker reads
        Workers::JoinAll();
        Pass(0.1);
    }
    static Node* Find(const std::string& name) { return ThemePreviewPanel::Instance()->node->FindNode(name); }
    static std::string Hint() { return Find("Hint")->Find<Label>()->Text(); }
    void PressIn(const std::string& row, const char* button) {
        FlowFixture::Press(Find(row)->FindNode(button)->Find<Button>());
    }
    static float Music() { return AudioManager::Instance()->MusicDuck(); }
};

}  // namespace

TEST_F(PackPopups, ASoundIsHeardAboveTheMusicUntilItIsStopped) {
    ThemePreviewPanel::Open(Pack({"cow", "dog"}));
    EXPECT_EQ(Hint(), "Sounds: 2");
    PressIn("Sound_cow", "Play");
    Hear();
    const AudioSource* source = ThemePreviewPanel::Instance()->node->Find<AudioSource>();
    EXPECT_TRUE(source->IsPlaying());
    EXPECT_EQ(source->Clip()->name, "Preview_cow");
    EXPECT_EQ(Music(), ThemePreviewPanel::DuckedMusic);
    PressIn("Sound_dog", "Play");
    Hear();
    EXPECT_EQ(source->Clip()->name, "Preview_dog");
    PressIn("Sound_dog", "Play");
    EXPECT_FALSE(source->IsPlaying());
    EXPECT_EQ(Music(), 1);
    PressIn("Sound_cow", "Play");
    Hear();
    Scenes::LoadNow(SceneNames::Game);
    EXPECT_FALSE(IsShown<ThemePreviewPanel>()) << "it would cover the game";
    EXPECT_EQ(Music(), 1);
}

TEST_F(PackPopups, OnlyWhoStartsGamesBansSounds) {
    const SoundThemeRef pack = Pack({"cow", "dog"});
    ThemePreviewPanel::Open(pack);
    PressIn("Sound_dog", "Ban");
    EXPECT_TRUE(ThemeBanMemory::IsBanned("dog"));
    EXPECT_EQ(Hint(), "1 of 2 sounds in play");
    screen.Point({20, 20});
    screen.Press();
    screen.Release();
    EXPECT_TRUE(IsShown<ThemePreviewPanel>()) << "a tap beside it is a miss";
    Escape();
    EXPECT_FALSE(IsShown<ThemePreviewPanel>());
    room.isHost = false;
    ThemePreviewPanel::Open(pack);
    EXPECT_FALSE(Find("Sound_dog")->FindNode("Ban")->IsActive());
    EXPECT_EQ(Hint(), "1 of 2 sounds in play");
    ThemePreviewPanel::Open(Pack({}));
    EXPECT_EQ(Hint(), "There’s nothing to hear in this pack.");
}

TEST_F(PackPopups, LongPacksGrowAsTheyAreScrolled) {
    const AudioClipRef clip = AudioSamples::Make({0.5f}, 8000)->ToClip("");
    SoundTheme::Authored pack{.id = "pack", .displayName = "Farm\nyard"};
    for (int i = 0; i < 60; ++i) pack.sounds.push_back(SoundReference::Create({.id = std::to_string(i), .clip = clip}));
    ThemePreviewPanel::Open(SoundTheme::Create(std::move(pack)));
    Pass(0.1);
    EXPECT_EQ(Hint(), "Sounds: 60");
    EXPECT_FALSE(Find("Sound_59"));
    auto* list = Find("List")->Find<ScrollView>();
    for (int i = 0; i < 10; ++i) {
        list->SetPosition(list->End());
        Pass(0.02);
    }
    ASSERT_TRUE(Find("Sound_59"));
    PressIn("Sound_59", "Ban");
    EXPECT_EQ(Hint(), "59 of 60 sounds in play");
}

TEST_F(PackPopups, WhatCannotBeReadIsNotPlayed) {
    const SoundThemeRef pack = Pack({"cow"});
    EXPECT_TRUE(Files::Replace(folder / "cow.wav", ByteList(4, 'R')));
    ThemePreviewPanel::Open(pack);
    PressIn("Sound_cow", "Play");
    Hear();
    EXPECT_TRUE(log.Has("[Apercu] 'cow' n'a pas de son a jouer."));
    EXPECT_EQ(Music(), 1);
}

TEST_F(PackPopups, EveryQuestionAboutAPackIsAnsweredOnce) {
    std::string answers;
    const auto note = [&](const char* pack) {
        return [&answers, pack](PackFeedback verdict) { answers += pack + std::to_string(int(verdict)) + " "; };
    };
    PackFeedbackPanel::Ask("a", note("a"));
    PackFeedbackPanel::Ask("<b>b\n", note("b"));
    const auto find = [](const char* name) { return PackFeedbackPanel::Instance()->node->FindNode(name); };
    FlowFixture::Press(find("Problem")->Find<Button>());
    PackFeedbackPanel::Ask("", note("c"));
    EXPECT_EQ(find("Message")->Find<Label>()->Text(), "What did you think of “Untitled pack”?");
    Escape();
    EXPECT_EQ(answers, "a1 b2 c1 ");
    PackFeedbackPanel::Ask("d", note("d"));
    Scenes::LoadNow(SceneNames::Game);
    EXPECT_FALSE(IsShown<PackFeedbackPanel>());
    EXPECT_EQ(answers, "a1 b2 c1 ") << "nobody answered";
}

}  // namespace tovrik
