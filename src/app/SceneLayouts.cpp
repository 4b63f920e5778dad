#include "app/SceneLayouts.h"

#include <string>

#include "audio/RoundAudioDirector.h"
#include "backend/TovrikBackend.h"
#include "backend/TovrikLink.h"
#include "backend/TovrikProfile.h"
#include "backend/TovrikTransac.h"
#include "core/boot/Bootstrapper.h"
#include "core/scenes/SceneLoader.h"
#include "core/session/GameSession.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Shapes.h"
#include "engine/interface/Widgets.h"
#include "engine/scene/Scenes.h"
#include "gameplay/MatchRoster.h"
#include "gameplay/RoundController.h"
#include "gameplay/WheelSettings.h"
#include "localization/LanguagePreference.h"
#include "localization/Localized.h"
#include "localization/LocalizedLabel.h"
#include "scoring/ScoringSettings.h"
#include "ui/dialogs/PlaytestPopup.h"
#include "ui/dialogs/ReviewPrompt.h"
#include "ui/flow/HeadphoneHint.h"
#include "ui/toolkit/SeasonalSkins.h"

namespace tovrik {

namespace {

constexpr Colour Night = Rgb(0x2B1B4D), Violet = Rgb(0x6C3FD1), Sun = Rgb(0xFFC93C), Paper = Rgb(0xFFF8EC);

Canvas* AddBackdrop(Node* scene) {
    Canvas* canvas = AddCanvas(scene, "Canvas");
    Add<Image>(canvas, "Night", {.tint = Night}, {.at = Fill()})->node->Add<SeasonalSkinTarget>("backdrop");
    Add<Image>(canvas, "Glow", {.picture = Pictures::Load("UI/Glow"), .tint = Violet},
               {.at = At(Align::Centre, {1900, 1500})})
        ->node->Add<SeasonalSkinTarget>("glow");
    return canvas;
}

Label* AddButton(Parent parent, const std::string& name, bool isChosen, std::function<void()> action,
                 const Place& at = {}) {
    auto* button = Add<Button>(parent, name, {}, {.at = at});
    button->Also<Image>({.picture = Shapes::RoundedBox(42), .tint = isChosen ? Sun : Violet});
    button->SetClick(std::move(action));
    return Add<Label>(
        button, "Caption",
        {.size = 32, .smallest = 18, .colour = isChosen ? Night : Paper, .bold = true, .align = Align::Centre},
        {.at = Fill(12)});
}

// The languages by their own names; a choice shows at once.
class LanguageChoice final : public Component {
    void Created() override {
        rows = Add<Grid>(node, "Languages", {.cell = {210, 84}, .spacing = {20, 20}, .columns = 5, .align = Align::Top},
                         {.at = Fill()});
        OnUntilDestroyed(Localized::LocaleChanged, [this] { Show(); });
        Show();
    }
    void Show() {
        for (Node* old : rows->node->Children()) old->Destroy();
        for (const Locale& locale : Locales::Available()) {
            const Locale* choice = &locale;
            AddButton(rows, locale.code, choice == Localized::Current(), [choice] {
                LanguagePreference::Choose(choice);
            })->SetText(locale.nativeName);
        }
    }
    Grid* rows = nullptr;
};

// Each visit to the menu asks the backend what has changed meanwhile.
class BackendCatchUp final : public Component {
    void Started() override {
        if (const Ref<PlaytestPopup> popup = PlaytestPopup::Instance()) popup->ShowIfActive();
        HeadphoneHint::ShowIfDue();
        if (const Ref<TovrikBackend> backend = TovrikBackend::Instance()) backend->RefreshGeneralSettings();
        if (const Ref<TovrikTransac> prizes = TovrikTransac::Instance()) {
            prizes->ReleasePrize();
            prizes->CheckPrizeWins(false);
        }
        ReviewPrompt::ShowIfDue();
    }
    void Enabled() override {
        On(GameSession::Instance()->LocalIdentityChanged, [] { AdoptAccountState(); });
        AdoptAccountState();
    }
    static void AdoptAccountState() {
        TovrikLink::AdoptOnceAtLaunch();
        TovrikProfile::PullOnceAtLaunch();
    }
};

void BuildBoot(Node* scene) {
    AddBackdrop(scene);
    scene->AddChild("Bootstrapper")->Add<Bootstrapper>();
}

void BuildMainMenu(Node* scene) {
    Canvas* canvas = AddBackdrop(scene);
    Add<Image>(canvas, "Logo", {.picture = Pictures::Load("UI/Logo"), .aspect = Aspect::Keep},
               {.at = At(Align::Top, {1100, 460}, {0, -110})});
    scene->AddChild("BackendCatchUp")->Add<BackendCatchUp>();
    AddRect(canvas, "Language", {.at = At(Align::Bottom, {1130, 188}, {0, 120})})->node->Add<LanguageChoice>();
}

// A scene whose screen isn't there yet says its name and leads back.
void BuildPlain(Node* scene) {
    Canvas* canvas = AddBackdrop(scene);
    Add<Label>(canvas, "Name",
               {.text = Scenes::Active(), .size = 72, .colour = Paper, .bold = true, .align = Align::Centre},
               {.at = At(Align::Centre, {1600, 120}, {0, 60})});
    const Place below = At(Align::Centre, {320, 84}, {0, -80});
    AddButton(
        canvas, "Back", false, [] { SceneLoader::Instance()->Load(SceneNames::MainMenu); }, below)
        ->node->Add<LocalizedLabel>("common.back");
}

}  // namespace

void BuildGame(Node* scene, int simulatedPlayers) {
    BuildPlain(scene);
    auto* round = scene->AddChild("Round")->Add<RoundController>(simulatedPlayers);
    round->flopSound = LoadAudioClip("Audio/Flop");
    round->scoringSettings = ScoringSettings::Current();
    round->wheelSettings = WheelSettings::Load();
    scene->AddChild("Roster")->Add<MatchRoster>();
    auto* music = scene->AddChild("Music")->Add<RoundAudioDirector>();
    music->music = LoadMusic("Audio/RoundMusic");
    music->halloweenMusic = LoadMusic("Audio/HalloweenMusic");
    music->countdownTick = LoadAudioClip("Audio/CountdownTick");
    music->duckedLevel = 0.2f;
}

void RegisterScenes() {
    for (const char* name : SceneNames::All) Scenes::Register(name, BuildPlain);
    Scenes::Register(SceneNames::Boot, BuildBoot);
    Scenes::Register(SceneNames::MainMenu, BuildMainMenu);
    Scenes::Register(SceneNames::Game, [](Node* scene) { BuildGame(scene, 0); });
}

}  // namespace tovrik
