#include "audio/WavCodec.h"
#include "backend/PlayerProgress.h"
#include "core/Deployment.h"
#include "core/native/NativeFileDrop.h"
#include "core/switches/CreatorAccess.h"
#include "engine/base/Workers.h"
#include "engine/device/AppPlatform.h"
#include "networking/EmptyWorkshop.h"
#include "tests/FakeDevice.h"
#include "tests/FakeMicrophone.h"
#include "tests/ui/flow/FlowFixture.h"
#include "themes/FolderThemeSource.h"
#include "themes/ThemeCatalog.h"
#include "ui/themes/CreatorPicker.h"
#include "ui/themes/SoundTrimPanel.h"
#include "ui/themes/ThemeCreatorScreen.h"

namespace tovrik {
namespace {

struct Publisher final : EmptyWorkshop {
    bool isThere = true;
    std::vector<WorkshopPublishRequest> requests;
    Callback<void(const WorkshopPublishResult&)> answer;
    bool IsAvailable() const override { return isThere; }
    void Publish(const WorkshopPublishRequest& request,
                 Callback<void(const WorkshopPublishResult&)> completed) override {
        requests.push_back(request);
        answer = std::move(completed);
    }
};

struct ThemeCreatorTest : FlowFixture {
    Publisher workshop;
    const std::shared_ptr<FakeDevice> device = std::make_shared<FakeDevice>();
    ThemeCreatorScreen* creator = nullptr;

    ThemeCreatorTest() {
        Fonts::drawnAtOnce = 1'000'000;
        AppPlatform::IsMobile = true;  // without a file dialog
        SetDevice(device);
        WorkshopServices::Set(&workshop);
        GameSession::SetLocalPlayerName("Léa");
        CreatorAccess::ForceForTesting(true);
        Deployment::SetForTests({.publishedPackUrl = "https://packs.example/?id="});
    }
    ~ThemeCreatorTest() override { AppPlatform::IsMobile = false; }

    void Open() {
        creator = world.scene->AddChild("ThemeCreator")->Add<ThemeCreatorScreen>();
        Pass(1);
    }
    Path Write(const std::string& name, const ByteList& bytes) const {
        Files::Replace(folder / "Files" / name, bytes);
        return folder / "Files" / name;
    }
    Path WriteSound(const std::string& name, float seconds = 0.5f) const {
        return Write(name + ".wav", WavCodec::Encode(Tone(seconds)));
    }
    Path WritePicture(const std::string& name) const { return Write(name, PictureCodec::EncodePng(Pixels(8, 8))); }
    static AudioSamplesRef Tone(float seconds) {
        return AudioSamples::Make(std::vector<float>(std::size_t(seconds * 8000), 0.5f), 8000);
    }
    // Until workers have delivered everything.
    static void Settle() {
        for (int i = 0; i < 12; ++i) {
            Workers::JoinAll();
            Pass(0.05);
        }
    }
    void Import(const std::vector<Path>& files, bool isForPackImage = false) {
        creator->EnqueueImport(files, isForPackImage);
        Settle();
    }
    void ImportFour() { Import({WriteSound("a"), WriteSound("b"), WriteSound("c"), WriteSound("d")}); }
    template <class T = Button> T* Shown(const char* name) { return world.FindNode(name)->Find<T>(In::Children); }
    void Press(const char* name) {
        FlowFixture::Press(Shown(name));
        Settle();
    }
    std::string Status() {
        const Node* bar = world.FindNode("StatusBar");  // none while it is hidden
        return bar ? bar->Child<Label>("Text")->Text() : "";
    }
    std::string Names() const {
        std::string names;
        for (const DraftSoundRef& sound : creator->Draft().sounds) names += sound->displayName + " ";
        return names;
    }
    std::string Ranks() {
        std::string ranks;
        for (const Node* row : RowNodes()) ranks += row->Child<Label>("Rank")->Text() + " ";
        return ranks;
    }
    std::vector<Node*> RowNodes() { return Shown<ScrollView>("Sounds")->content->node->Children(); }
    InputField* Field(int number) { return world.FindNode("Fields")->FindAll<InputField>(In::Children)[number]; }
};

}  // namespace

TEST_F(ThemeCreatorTest, WhoeverMayNotCreateIsSentBack) {
    CreatorAccess::ForceForTesting(false);
    Open();
    EXPECT_TRUE(log.Has("[Createur] Ferme pendant le playtest : retour au menu."));
    EXPECT_EQ(scenes, SceneNames::MainMenu);
    EXPECT_TRUE(screen.Canvases().empty() || !world.FindNode("SoundDropZone"));
}

TEST_F(ThemeCreatorTest, ABatchTellsWhatBecameOfIt) {
    Open();
    const Path cow = WriteSound("cow"), list = Write("list.txt", {'x'}), picture = WritePicture("moo.png"),
               heavy = Write("heavy.wav", ByteList(std::size_t(25) << 20)), broken = Write("broken.png", {1, 2, 3}),
               torn = Write("torn.wav", {'R', 'I', 'F', 'F'}),
               huge = Write("huge.jpg", ByteList(FolderThemeSource::MaxImageBytes + 1));
    const struct {
        std::vector<Path> files;
        const char* told;
    } cases[] = {
        {{cow, list, picture}, "1 son(s) et 1 image(s) importes. 1 refuse(s)."},
        {{cow}, "Rien de nouveau (1 son(s) deja la, ignores)."},
        {{heavy},
         "Rien de lisible : sons en WAV, MP3, OGG, images en PNG ou JPG. 1 refuse(s) : 'heavy.wav' fait 25 Mo, "
         "maximum 20 Mo."},
        {{cow, broken, torn}, "Rien de nouveau (1 son(s) deja la, ignores). 2 refuse(s) : 'broken.png' illisible."},
        {{huge, picture}, "1 image(s) importes. 1 refuse(s) : 'huge.jpg' fait 16 Mo, maximum 16 Mo."},
        {{folder / "gone.wav"},
         "Rien de lisible : sons en WAV, MP3, OGG, images en PNG ou JPG. 1 refuse(s) : 'gone.wav' : fichier "
         "introuvable."},
    };
    for (const auto& c : cases) {
        Import(c.files);
        EXPECT_EQ(Status(), c.told);
    }
    EXPECT_EQ(Names(), "cow ");
}

TEST_F(ThemeCreatorTest, FilesWithoutADialogComeFromTheFolderThatOpens) {
    Open();
    Press("SoundDropZone");
    EXPECT_EQ(device->opened, std::vector{(folder / "Import").string()});
    EXPECT_TRUE(Status().ends_with("puis reclique sur Importer.")) << Status();
    device->canOpen = false;
    Press("SoundDropZone");
    EXPECT_TRUE(Status().ends_with((folder / "Import").string() + ")")) << Status();
    Files::Replace(folder / "Import/b.wav", WavCodec::Encode(Tone(0.5f)));
    Files::Replace(folder / "Import/a.wav", WavCodec::Encode(Tone(0.5f)));
    Press("Importer depuis mes fichiers");
    EXPECT_EQ(Names(), "a b ");
}

TEST_F(ThemeCreatorTest, DroppedPicturesBecomeThePacksOwnWhereTheyFall) {
    Open();
    const Path one = WritePicture("one.png"), two = WritePicture("two.png");
    const Rect* zone = world.FindNode("PackImage")->Child("Zone")->rect;
    NativeFileDrop::Push({two, WriteSound("cow")});  // somewhere: a sound among them
    Settle();
    EXPECT_FALSE(creator->Draft().defaultImageBytes);
    NativeFileDrop::Push({one, two}, zone->OnScreen().Out(zone->Bounds().At(Align::Centre)));
    Settle();
    ASSERT_TRUE(creator->Draft().defaultImageBytes);
    EXPECT_EQ(*creator->Draft().defaultImageBytes, *Files::Read(one));
    EXPECT_TRUE(log.Has("[Depot] 2 fichier(s) sur la zone image, point ("));
    EXPECT_TRUE(log.Has("[Depot] 2 fichier(s) sur la zone sons, sans point."));

    // Now that there are pictures, a sound can have one.
    screen.Click(RowNodes()[0]->Child("Image")->rect);
    Pass(0.3);
    const auto choices = CreatorPicker::Instance()->node->FindNode("List")->FindAll<Button>(In::Children);
    ASSERT_EQ(choices.size(), 2);
    screen.Click(choices[1]->rect);
    EXPECT_FALSE(IsShown<CreatorPicker>());
    ASSERT_TRUE(creator->Draft().sounds[0]->imageBytes);
    EXPECT_EQ(*creator->Draft().sounds[0]->imageBytes, *Files::Read(two));
    EXPECT_TRUE(RowNodes()[0]->FindNode("Fill")->IsActive());

    // Also when the file is read again, the same as before or changed.
    Import({two});
    EXPECT_TRUE(RowNodes()[0]->FindNode("Fill")->IsActive());
    Write("two.png", PictureCodec::EncodePng(Pixels(9, 9)));
    Import({two});
    EXPECT_TRUE(RowNodes()[0]->FindNode("Fill")->IsActive());
}

TEST_F(ThemeCreatorTest, TakesJoinTheSounds) {
    const auto microphone = std::make_shared<FakeMicrophone>(std::vector<std::string>{"Headset"});
    SetMicrophone(microphone);
    Open();
    const auto take = [&](float level) {
        FlowFixture::Press(Shown("Enregistrer au micro"));
        Pass(0.1);
        EXPECT_TRUE(Status().starts_with("Enregistrement... niveau 0"));
        microphone->HearTone(4, level);
        Pass(4.5);
    };
    take(0.5f);
    EXPECT_EQ(Status(), "Prise ajoutee. Renomme-la dans la liste pour t'y retrouver.");
    take(0);
    EXPECT_EQ(Status(), "Rien entendu : verifie ton micro dans le menu pause.");
    EXPECT_EQ(Names(), "Son 1 ");
    EXPECT_NEAR(creator->Draft().sounds[0]->samples->Duration(), 4, 0.1);
    SetMicrophone(nullptr);
    Press("Enregistrer au micro");
    EXPECT_EQ(Status(), "Micro indisponible : Aucun microphone detecte.");

    SetMicrophone(microphone);
    Press("Enregistrer au micro");
    EXPECT_TRUE((*microphone)["Headset"].IsCapturing());
    creator->node->Destroy();
    Pass(0.1);
    EXPECT_FALSE((*microphone)["Headset"].IsCapturing()) << "nobody listens any more";
}

TEST_F(ThemeCreatorTest, ARowThatIsDraggedTakesItsSoundAlong) {
    Open();
    ImportFour();
    const auto at = [&](int row) {
        const Rect* handle = RowNodes()[row]->Child("Handle")->rect;
        return handle->OnScreen().Out(handle->Bounds().At(Align::Centre));
    };
    const Vec2 first = at(0), third = at(2);
    screen.Point(third);
    screen.Press();
    for (const float part : {0.2f, 0.6f, 1.1f}) {
        screen.Point(third + (first - third) * part);
        Pass(0.05);
    }
    EXPECT_EQ(Ranks(), "01 02 03 04 ");
    EXPECT_EQ(RowNodes()[0]->Find<SoundRowUI>()->payload->displayName, "c");
    EXPECT_EQ(Names(), "a b c d ") << "not before it is let go";
    screen.Release();
    EXPECT_EQ(Names(), "c a b d ");
}

TEST_F(ThemeCreatorTest, WhoTypesANameGoesOnWhenSoundsArrive) {
    Open();
    ImportFour();
    auto* name = RowNodes()[1]->Find<InputField>(In::Children);
    screen.Click(name->rect);
    name->Type("ee");
    Import({WriteSound("late")});
    name->Type("!");
    EXPECT_TRUE(name->HasFocus());
    EXPECT_EQ(Names(), "a bee! c d late ");
    screen.Click(RowNodes()[0]->Child("Remove")->rect);
    EXPECT_EQ(Names(), "bee! c d late ");
    Pass(0.1);
    EXPECT_EQ(Ranks(), "01 02 03 04 ");
}

TEST_F(ThemeCreatorTest, APackIsSavedPublishedReopenedAndUpdated) {
    Open();
    Import({WriteSound("a"), WriteSound("b"), WriteSound("c")});
    Field(0)->SetText("Cris");
    Press("SAUVEGARDER");
    EXPECT_TRUE(Status().starts_with("Corrige d'abord : Il faut au moins 4 sons dans un pack (3 pour l'instant)"));
    Import({WriteSound("d")});
    Press("SAUVEGARDER");
    EXPECT_EQ(Status(), "Pack enregistre. Il est jouable des maintenant dans le lobby.");
    const Path saved = ThemeCatalog::UserThemesFolder() / "lea_cris";
    EXPECT_EQ(device->opened, std::vector{saved.string()});
    EXPECT_TRUE(ThemeCatalog::Find("lea_cris"));

    const char* publish = "PUBLIER SUR L'ATELIER";
    Press(publish);
    EXPECT_EQ(Status(), "L'atelier exige une image de pack : depose-la dans la case 'Image du pack'.");
    Import({WritePicture("moo.png")}, true);
    Press(publish);
    ASSERT_EQ(workshop.requests.size(), 1);
    EXPECT_EQ(workshop.requests[0].previewFile, (saved / "pack.png").string());
    // Neither by typing nor by another press does a second item come to be.
    Field(1)->SetText("moo");
    Press(publish);
    EXPECT_EQ(workshop.requests.size(), 1);
    EXPECT_EQ(Shown<Label>(publish)->Text(), Localized::Get("creator.uploading"));
    for (const char* locked : {"Retour", "Mon atelier", "MES PACKS", "SAUVEGARDER"})
        EXPECT_FALSE(Shown(locked)->rect->IsInteractable()) << locked;
    workshop.answer({.success = false, .message = "trop lent", .publishedFileId = "71"});
    EXPECT_EQ(Status(), "Echec : trop lent");
    EXPECT_TRUE(Shown("Retour")->rect->IsInteractable());

    Press("MES PACKS");
    auto choices = CreatorPicker::Instance()->node->FindNode("List")->FindAll<Button>(In::Children);
    ASSERT_EQ(choices.size(), 1);
    FlowFixture::Press(choices[0]);
    Settle();
    EXPECT_TRUE(Status().starts_with("'Cris' repris. Un item existe sur Steam")) << Status();
    EXPECT_EQ(Names(), "a b c d ");
    Press(publish);
    ASSERT_EQ(workshop.requests.size(), 2);
    EXPECT_EQ(workshop.requests[1].existingItemId, "71");
    device->opened.clear();
    workshop.answer({.success = true, .message = "'Cris' est en ligne.", .publishedFileId = "71"});
    EXPECT_EQ(Status(), "'Cris' est en ligne.");
    EXPECT_EQ(device->opened, std::vector<std::string>{"https://packs.example/?id=71"});
    EXPECT_EQ(PlayerProgress::CountOf(Objective::PublishPack), 1);
    EXPECT_EQ(Shown<Label>(publish)->Text(), Localized::Get("creator.update"));
    workshop.isThere = false;
    Pass(0.1);
    EXPECT_EQ(Shown<Label>(publish)->Text(), Localized::Get("creator.steamOffline"));
}

TEST_F(ThemeCreatorTest, NothingElseIsOpenedWhileThePackIsWrittenForItsUpload) {
    Open();
    ImportFour();
    Field(0)->SetText("Cris");
    Import({WritePicture("moo.png")}, true);
    Files::Replace(ThemeCatalog::UserThemesFolder(), "a file where the packs should be");
    FlowFixture::Press(Shown("PUBLIER SUR L'ATELIER"));
    EXPECT_FALSE(Shown("MES PACKS")->rect->IsInteractable());
    Settle();
    EXPECT_TRUE(Status().starts_with("Enregistrement impossible : ")) << Status();
    EXPECT_TRUE(Shown("MES PACKS")->rect->IsInteractable());
}

TEST_F(ThemeCreatorTest, APictureOfSeveralSoundsIsOfferedOnce) {
    ThemeDraft draft;
    draft.name = "Cris";
    draft.defaultImageBytes = std::make_shared<const ByteList>(PictureCodec::EncodePng(Pixels(8, 8)));
    for (const char* name : {"a", "b", "c", "d"}) draft.Add(Tone(1), name)->imageBytes = draft.defaultImageBytes;
    ASSERT_TRUE(draft.Save(ThemeCatalog::UserThemesFolder()));
    Open();
    Import({WriteSound("other")});
    const auto choices = [] {
        return CreatorPicker::Instance()->node->FindNode("List")->FindAll<Button>(In::Children);
    };
    for (int visit = 0; visit < 2; ++visit) {
        Press("MES PACKS");
        while (!RowNodes()[0]->Child("Waveform")) Settle();
        FlowFixture::Press(choices()[0]);
        screen.Click(RowNodes()[0]->Child("Waveform")->rect);  // of the pack that is about to go
        EXPECT_TRUE(IsShown<SoundTrimPanel>());
        Settle();
        EXPECT_FALSE(IsShown<SoundTrimPanel>()) << "its cuts would be made in another pack";
    }
    EXPECT_EQ(Names(), "a b c d ");
    EXPECT_TRUE(RowNodes()[3]->FindNode("Fill")->IsActive());
    screen.Click(RowNodes()[3]->Child("Image")->rect);
    Pass(0.3);
    EXPECT_EQ(choices().size(), 1);
}

TEST_F(ThemeCreatorTest, FilesComeIntoThePackForWhichTheyWereChosen) {
    Open();
    ImportFour();
    Field(0)->SetText("Cris");
    Press("SAUVEGARDER");
    const Path heavy = WriteSound("heavy", 100), late = WriteSound("late");
    const auto choose = [&](const char* list) {
        FlowFixture::Press(Shown("MES PACKS"));
        Pass(0.3);
        FlowFixture::Press(CreatorPicker::Instance()->node->FindNode(list)->Find<Button>(In::Children));
    };
    creator->EnqueueImport({heavy}, false);
    choose("First");  // a new one
    Settle();
    EXPECT_EQ(Names(), "");
    creator->EnqueueImport({heavy}, false);
    choose("List");
    creator->EnqueueImport({late}, false);
    Settle();
    EXPECT_EQ(Names(), "a b c d late ");
}

TEST_F(ThemeCreatorTest, WhatComesInIsSeen) {
    Open();
    std::vector<Path> files;
    for (int i = 0; i < 12; ++i) files.push_back(WriteSound(std::to_string(i)));
    Import(files);
    const auto* view = Shown<ScrollView>("Sounds");
    EXPECT_EQ(view->Position().y, 0);
    Import({WriteSound("late")});
    EXPECT_EQ(view->Position().y, view->End().y);
}

// The player came back to the creator while a pack is still on its way.
TEST_F(ThemeCreatorTest, AnUploadLocksTheNextVisitToo) {
    Open();
    ImportFour();
    Field(0)->SetText("Cris");
    Import({WritePicture("moo.png")}, true);
    Press("PUBLIER SUR L'ATELIER");
    creator->node->Destroy();
    Open();
    EXPECT_FALSE(Shown("Retour")->rect->IsInteractable());
    workshop.answer({.success = true, .publishedFileId = "71"});
    Pass(0.1);
    EXPECT_TRUE(Shown("Retour")->rect->IsInteractable());
    EXPECT_TRUE(ThemeDraft::ListPacks(ThemeCatalog::UserThemesFolder())[0].published);
}

TEST_F(ThemeCreatorTest, CutsBecomeSoundsOfTheirOwn) {
    Open();
    Import({WriteSound("farm", 12)});
    EXPECT_EQ(RowNodes()[0]->Child<Label>("Duration")->Text(), "0:12");
    screen.Click(RowNodes()[0]->Child("Waveform")->rect);
    Pass(0.3);
    const auto press = [](const char* name) {
        interface->Click(SoundTrimPanel::Instance()->node->FindNode(name)->rect);
    };
    SoundTrimPanel::Instance()->Grab(TrimGrip::End, 4);
    SoundTrimPanel::Instance()->Drag(TrimGrip::End, 4);
    for (int i = 0; i < 3; ++i) press("trim.newClip");
    EXPECT_EQ(Names(), "farm farm 4 farm 3 farm 2 ");
    press("trim.use");
    EXPECT_EQ(creator->Draft().sounds[0]->trimStart, 8);
    EXPECT_EQ(Status(), "'farm' : extrait de 4.0 s a partir de 8.0 s.");
    EXPECT_EQ(RowNodes()[0]->Child<Label>("Duration")->Text(), "0:04");
    screen.Click(RowNodes()[1]->Child("Play")->rect);
    EXPECT_TRUE(creator->node->Find<AudioSource>()->IsPlaying());
}

TEST_F(ThemeCreatorTest, MessagesStayLongerWhenThePlayerMustAct) {
    Open();
    ImportFour();
    Pass(5);
    EXPECT_NE(Status(), "");
    Pass(1.2);
    EXPECT_EQ(Status(), "");
    Press("PUBLIER SUR L'ATELIER");
    Pass(10);
    EXPECT_NE(Status(), "");
    Pass(3);
    EXPECT_EQ(Status(), "");
}

TEST(SoundRow, ClockRoundsHalvesToEven) {
    const std::pair<float, const char*> cases[] = {{0, "--:--"}, {0.4f, "0:01"}, {2.5f, "0:02"}, {75.5f, "1:16"}};
    for (const auto& [seconds, shown] : cases) EXPECT_EQ(SoundRowUI::Clock(seconds), shown);
}

}  // namespace tovrik
