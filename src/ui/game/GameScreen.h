// GameScreen: the screen of the game's scene. It begins the game, tells the player all that the round engine reports,
// and leads out of the scene: when the game is over, when the connection is lost, or when the player gives up.
//
// Its widgets are given to it; AddGameScreen (GameLayout.h) makes them.
#pragma once
#include <string>

#include "engine/interface/Widgets.h"
#include "engine/scene/Tween.h"
#include "gameplay/RoundController.h"
#include "ui/game/MalusLineup.h"
#include "ui/game/PerformanceBar.h"
#include "ui/game/VersusScoreboard.h"
#include "ui/game/WheelFeed.h"
#include "ui/game/WheelOfFortune.h"
#include "ui/toolkit/UIScreen.h"

namespace tovrik {

struct GameScreenSettings {
    Ref<RoundController> roundController{};
    Ref<Label> roundLabel{}, phaseLabel{}, statusLabel{};  // the phase: for developers; may be none
    Ref<Button> abandonButton{};
    Ref<PerformanceBar> performanceBar{};

    // The sound of the round. The wheel uses these, too, where it lacks its own.
    Ref<Image> subjectImage{};
    Ref<Label> soundLabel{}, soundThemeLabel{};  // its name, and its pack's; the latter may be none

    Ref<Label> scoreLabel{}, bonusLabel{};
    Ref<VersusScoreboard> versusScoreboard{};  // none: made for a game between teams

    // All of these may be none.
    Ref<Node> wheelRoot{};  // shown with the wheel
    Ref<WheelOfFortune> wheel{};
    Ref<WheelFeed> wheelFeed{};
    Ref<Image> wheelIcon{}, wheelTargetIcon{};
    Ref<Label> wheelTitle{}, wheelDescription{};
    Ref<MalusLineup> malusLineup{};  // none: made when it is needed
    WheelSettingsRef wheelSettings{};
    AudioClipRef scorePopClip{}, malusRevealClip{};
    AudioClipRef bonusClip{};  // where the wheel brings no penalty

    float hostLeftNoticeSeconds = 2.5f;
    Colour failColor = Look::Cherry, midColor = Look::Sun, winColor = Look::Lime;  // of scores, and of failures
    float midScore = 50;
    float scoreCountSeconds = 0.8f, scorePopInterval = 0.09f;
    Vec2 scorePopPitch{0.85f, 1.9f};  // at the start and at the end of a count
    float bonusMergeDelay = 1, bonusMergeSeconds = 0.45f;
    float teamFillSeconds = 0.6f;
};

class GameScreen final : public UIScreen {
public:
    explicit GameScreen(GameScreenSettings s) : settings(std::move(s)) {}

    void OnAbandon();  // asks first
    void Abandon();

private:
    // The texts of this screen, in the player's language.
    struct RoundMessages {
        static std::string RoundCounter(int round, int rounds);
        static std::string Announce(int round);
        static std::string Bonus(int points);
        static std::string Listen(), GetReady(), Go(), YourTurn(), TableRecording(), SabotagedPlayback(), NoSound(),
            MicFailed(), MysterySound(), HostLeft(), WheelSpinning(), WheelPickTarget();
    };

    void Created() override;
    void Started() override;
    void Frame() override { TickWheel(); }
    void Destroyed() override;
    void ListenToRounds();
    void ListenToNetwork();

    GameState& State() const { return settings.roundController->State(); }
    bool IsAloneAtTable() const { return State().Players().size() < 2; }
    void Say(const std::string& status) { Say(status, statusInk); }
    void Say(const std::string& status, Colour colour);

    // ---- Rounds ----
    void ShowRound(int round);
    void OnRoundStarted(int round);
    void OnPhaseChanged(RoundPhase phase);
    void OnRecordTurnStarted(const TovrikPlayerRef& player);
    void OnMicrophoneFailed();
    void OnCountdownTick(int value);
    void RevealSubject();
    void HideSubject();
    Routine<> AnnounceWhenSettled(int round);
    void PlayMalusLineupOnce();
    Routine<> ShowMalusLineup();
    Rect* CanvasForLineup() const;

    // ---- The wheel ----
    Image* WheelIcon() const { return settings.wheelIcon ? settings.wheelIcon : settings.subjectImage; }
    Label* WheelTitle() const { return settings.wheelTitle ? settings.wheelTitle : settings.soundLabel; }
    Label* WheelDescription() const {
        return settings.wheelDescription ? settings.wheelDescription : settings.soundThemeLabel;
    }
    bool HasUsableWheel() const;
    void ShowWheelRoot(bool isShown);
    void OnWheelSpinStarted(const WheelSlotRef& slot);
    void OnWheelStopped(const WheelSlotRef& slot);
    void OnWheelTargetingStarted();
    void OnWheelTargetingEnded();
    void OnWheelEvent(const std::string& line);
    void HideWheel();
    void TickWheel();
    int IndexOf(const WheelSlotRef& slot) const;

    // ---- Leaving ----
    void OnNetworkStatusChanged(NetworkStatus status);
    void Leave();
    Routine<> LeaveAfterNotice();

    // ---- Scores ----
    void OnPlaybackStarted(const PlayerRecordingRef& recording);
    void OnScored(const PlayerRecordingRef& recording, const ScoreResult& score);
    void OnTeamTurnStarted(TeamSide side, int members);
    void SetUpVersus();
    void PushTeamScore() const;
    void AnimateScore(int target, int bonus, std::function<void()> onLanded, int from);
    void ShowBonus(int scored, int bonus);
    void MergeBonus(int from, int bonus);
    void CountScore(int from, int to, float seconds, bool isMerging, std::function<void()> onLanded);
    void ShowScore(int value);
    int ScoreCeiling() const { return 100 * std::max(1, teamTakes); }
    std::string ScoreText(int value) const;
    Colour ScoreColor(float score) const;
    void PunchScore() const;
    void PlayPop(float progress);
    void ClearScore();
    void StopScoreAnimations();

    GameScreenSettings settings;
    INetworkService* network = nullptr;
    bool leaving = false;    // decided once and for all
    bool localTurn = false;  // this device's player records
    Colour statusInk;        // the status line's own
    Ref<Task> announceRoutine;
    bool malusLineupPlayed = false;

    WheelSlotRef wheelSlot;  // the local player's
    bool wheelBuilt = false;
    bool wheelSpinning = false;  // without a drawn wheel: its slots are shown one after the other
    float wheelTick = 0, wheelElapsed = 0;
    int wheelCursor = 0;

    int teamRoundTally = 0, teamMembers = 0, teamTakes = 0;
    Ref<Tween> scoreTween, bonusMergeTween;
    double lastPop = 0;
    AudioSource* popSource = nullptr;
};

}  // namespace tovrik
