// A whole game in plain words, with sound: one hears the reference, is recorded, and hears what the wheel made of the
// takes.
#include <algorithm>
#include <array>
#include <filesystem>

#include "app/SceneLayouts.h"
#include "core/choices/SkinCatalog.h"
#include "core/scenes/SceneNames.h"
#include "core/switches/AdminAccess.h"
#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Numbers.h"
#include "engine/base/Settings.h"
#include "engine/device/AppPlatform.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Label.h"
#include "engine/scene/Scenes.h"
#include "gallery/GamePages.h"
#include "gallery/Pages.h"
#include "gameplay/RoundController.h"
#include "gameplay/WheelSlot.h"
#include "localization/LanguagePreference.h"
#include "localization/Localized.h"
#include "ui/toolkit/Look.h"

namespace tovrik {

namespace {

std::string Describe(RoundPhase phase) {
    constexpr std::array words{"Over",       "Get ready",          "Listen",    "Imitate it", "Listen to the takes",
                               "(no phase)", "How the round went", "The wheel", "Who plays"};
    return words[static_cast<std::size_t>(phase) % words.size()];
}

class GameInWords final : public Component {
    void Created() override {
        Canvas* canvas = AddCanvas(node, "Words");
        const auto add = [&](const char* name, float size, float top) {
            return Add<Label>(
                canvas, name,
                {.size = size, .colour = Look::Paper, .markup = false, .outline = {.colour = Look::Ink, .width = 0.1f}},
                {.at = Fill({40, 40, top, 0})});
        };
        headline = add("Headline", 36, 30);
        detail = add("Detail", 30, 80);
        scores = add("Scores", 22, 160);
    }
    void Started() override { round->BeginGame(); }  // once the cast stands ready
    void Enabled() override {
        round = world->Find<RoundController>();
        On(round->PhaseChanged, [this](RoundPhase) {
            Say("");
            Show();
        });
        On(round->CountdownTick, [this](int count) { Say(count > 0 ? ToText(count) : "Now!"); });
        On(round->PerformanceProgress, [this](float progress, float level) {
            Say(Format("{0} %   level {1:0.00}", ToInt32(progress * 100), level));
        });
        On(round->MicrophoneFailed, [this](const std::string& why) { Say("No take: " + why); });
        On(round->PlaybackStarted, [this](const TovrikPlayerRef& player, const PlayerRecordingRef& take) {
            std::string maluses;
            for (const MalusApplied& malus : take->Maluses()) maluses += "   " + ToString(malus.type);
            Say(player->displayName + maluses);
        });
        On(round->Scored, [this](const TovrikPlayerRef&, const PlayerRecordingRef& take, const ScoreResult&) {
            round->PlayFlop(static_cast<float>(take->EffectiveScore()));
            Show();
        });
        On(round->PlayerDisconnected, [this] { Show(); });
        On(round->WheelStopped, [this](const WheelSlotRef& slot) {
            if (slot) Say(slot->LocalizedTitle() + "\n" + slot->LocalizedDescription());
        });
        On(round->WheelTargetingStarted, [this] { Say(Localized::Get("wheel.pickTarget")); });
        On(round->HostLost, [this] { Say("The host is gone."); });
        Show();
    }

    void Say(const std::string& text) { detail->SetText(text); }
    void Show() {
        const GameState& game = round->State();
        headline->SetText(Format("Round {0} of {1}: ", std::max(game.CurrentRound() + 1, 1), game.RoundCount()) +
                          Describe(game.Phase()));
        std::string lines;
        for (const TovrikPlayerRef& player : game.Players()) {
            lines += Format("{0}   {1}", player->score, player->displayName);
            const PlayerRecordingRef take = game.GetRecording(player->id, game.CurrentRound());
            if (take && take->CountedScore() >= 0) lines += Format("   (+{0})", take->CountedScore());
            lines += "\n";
        }
        scores->SetText(lines);
    }

    Ref<RoundController> round;
    Label *headline = nullptr, *detail = nullptr, *scores = nullptr;
};

}  // namespace

void TellGameInWords(Node* node) { node->Add<GameInWords>(); }

void BuildGamePage(Node*) {
    // What is won here is not the player's.
    Files::SetDataFolder(std::filesystem::temp_directory_path() / "tovrik-gallery");
    Settings::Reload();
    LanguagePreference::Install();
    Locales::Initialise();
    AdminAccess::Settle(AdminAccess::Full, "galerie");
    AppPlatform::IsDevelopment = true;  // without any sound pack the rounds have made-up sounds
    const std::string wanted = GalleryArguments.empty() ? "" : GalleryArguments[0];
    const int simulatedPlayers = std::clamp(ParseInt32(wanted).value_or(0), 0, 4);
    Scenes::Register(SceneNames::Game, [=](Node* scene) { BuildGame(scene, simulatedPlayers); });
    Scenes::LoadNow(SceneNames::Game);
    // Everybody looks and moves in their own way.
    for (int i = 0; const TovrikPlayerRef& player : world->Find<RoundController>()->State().Players()) {
        player->avatarIndex = i < 4 ? i : SkinCatalog::ExclusiveIndexBase;
        player->auraIndex = player->revealAnimationIndex = i++;
    }
    world->scene->AddChild("GameInWords")->Add<GameInWords>();
}

}  // namespace tovrik
