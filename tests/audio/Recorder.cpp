#include <gtest/gtest.h>

#include "audio/AudioSampleUtils.h"
#include "audio/MicrophonePermission.h"
#include "audio/MicrophoneRecorder.h"
#include "core/audio/MicrophoneSensitivity.h"
#include "engine/base/Log.h"
#include "engine/device/Application.h"
#include "networking/VoiceServices.h"
#include "tests/FakeDevice.h"
#include "tests/FakeMicrophone.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

constexpr double Frame = 1.0 / 32;  // sums without rounding

struct Recorder : CleanProcess {
    World world;
    LogCapture log;
    std::shared_ptr<FakeMicrophone> microphones;
    std::vector<RecordingResult> results;
    Subscription subscription;

    Recorder() {
        Plug({"Cable A", "Headset", "Webcam"});
        subscription = Take().Finished.On([this](const RecordingResult& result) { results.push_back(result); });
    }

    void Plug(const std::vector<std::string>& names) {
        microphones = std::make_shared<FakeMicrophone>(names);
        SetMicrophone(microphones);
    }
    static MicrophoneRecorder& Take() { return *MicrophoneRecorder::Instance(); }
    void Pass(double seconds, float level = 0.5f) {
        for (double passed = 0; passed < seconds; passed += Frame) {
            microphones->HearTone(Frame, level);
            world.Update(Frame);
            world.EndFrame();
        }
    }
};

TEST_F(Recorder, ATakeComesAsSixteenKilohertzWithItsSignal) {
    std::vector<float> progress;
    auto watching = Take().Progress.On([&](float part) { progress.push_back(part); });
    Take().StartRecording(2);
    EXPECT_TRUE(Take().IsRecording());
    EXPECT_EQ(Take().ActiveDevice(), "Headset");
    EXPECT_EQ((*microphones)["Headset"].seconds, 4);
    EXPECT_EQ((*microphones)["Headset"].rate, 44'100);
    Take().StartRecording(1);
    EXPECT_TRUE(log.Has(LogLevel::Warning, "[Mic] Enregistrement deja en cours, demande ignoree."));
    Pass(1);
    EXPECT_NEAR(Take().ElapsedSeconds(), 1, 0.1);
    EXPECT_GT(Take().CurrentLevel(), 0.8f);
    EXPECT_TRUE(results.empty());
    Pass(1.5);

    ASSERT_EQ(results.size(), 1u);
    const RecordingResult& result = results[0];
    EXPECT_TRUE(result.Succeeded());
    EXPECT_TRUE(result.hasSignal);
    EXPECT_EQ(result.samples->SampleRate(), 16'000);
    EXPECT_NEAR(result.duration, 2, 0.1);
    EXPECT_LT(result.deviceLagSeconds, 0.05f);
    EXPECT_NEAR(AudioSampleUtils::Rms(result.samples->Data()), 0.3535f, 0.01f);
    EXPECT_FALSE(Take().IsRecording());
    EXPECT_FALSE((*microphones)["Headset"].IsCapturing());
    EXPECT_EQ(Take().ElapsedSeconds(), 0);
    EXPECT_EQ(Take().CurrentLevel(), 0);
    EXPECT_EQ(progress.back(), 1);
    EXPECT_TRUE(std::ranges::is_sorted(progress));
}

TEST_F(Recorder, AQuietTakeHasNoSignalUntilTheSensitivityRaisesIt) {
    for (float sensitivity : {0.5f, 1.0f}) {
        MicrophoneSensitivity::SetValue(sensitivity);
        Take().StartRecording(0.5);
        Pass(1, 0.004f);
        EXPECT_EQ(results.back().hasSignal, sensitivity == 1);
    }
    EXPECT_NEAR(AudioSampleUtils::Peak(results[1].samples->Data()), 0.016f, 0.001f);
}

TEST_F(Recorder, ALateDeviceIsMeasured) {
    Take().StartRecording(2);
    for (int i = 0; i < 16; ++i) world.Update(Frame);  // half a second in which nothing arrives
    Pass(2);
    ASSERT_EQ(results.size(), 1u);
    EXPECT_NEAR(results[0].deviceLagSeconds, 0.5, 0.05);
    EXPECT_TRUE(log.Has(LogLevel::Warning, "s livrees. La decoupe de la prise est recalee d'autant."));
}

TEST_F(Recorder, APhoneThatHasJustWokenUpRecordsAsLong) {
    world.Update(8);
    Take().StartRecording(2);
    Pass(2.5);
    ASSERT_EQ(results.size(), 1u);
    EXPECT_NEAR(results[0].duration, 2, 0.1);
}

TEST_F(Recorder, ATakeEndsEarlyOnRequestAndWhenTheDeviceStops) {
    Take().StartRecording(4);
    Pass(1);
    Take().StopEarly();
    Take().StopEarly();
    ASSERT_EQ(results.size(), 1u);
    EXPECT_NEAR(results[0].duration, 1, 0.05);

    Take().StartRecording(4);
    Pass(1);
    microphones->StopByItself();
    Pass(Frame);
    ASSERT_EQ(results.size(), 2u);
    EXPECT_NEAR(results[1].duration, 1, 0.05);

    // From a handler, in the very first step of the take, and straight into the next one.
    auto stopping = Take().Progress.On([&](float part) {
        if (part < 0.5f) Take().StopEarly();
    });
    auto again = Take().Finished.On([&] {
        if (results.size() == 3) Take().StartRecording(0.01f);
    });
    Take().StartRecording(4);
    Pass(1);
    EXPECT_EQ(results.size(), 4u);
    EXPECT_FALSE(Take().IsRecording());
}

TEST_F(Recorder, EveryFailureIsToldWithItsReason) {
    auto expectFailure = [&](const std::string& reason) {
        ASSERT_FALSE(results.empty()) << reason;
        EXPECT_EQ(results.back().failureReason, reason);
        EXPECT_TRUE(results.back().samples->IsEmpty());
        EXPECT_EQ(results.back().samples->SampleRate(), 16'000);
        EXPECT_TRUE(log.Has(LogLevel::Warning, "[Mic] " + reason));
        EXPECT_FALSE(Take().IsRecording());
        results.clear();
    };
    Take().StartRecording(0);
    expectFailure("Aucun echantillon capture (position=0).");
    EXPECT_EQ((*microphones)["Headset"].seconds, 2);

    for (auto& device : microphones->devices) device.refusedRates = {0};
    Take().StartRecording(1);
    expectFailure("Le peripherique 'Headset' n'a pas demarre.");
    EXPECT_TRUE(
        log.Has("[Mic] 'Headset' n'a accepte aucune frequence. Tente : 44100 Hz: refuse | 48000 Hz: refuse | "
                "16000 Hz: refuse | duree 3s, boucle False. Peripheriques : [0] 'Cable A' 0-0 Hz (virtuel) | "
                "[1] 'Headset' 0-0 Hz | [2] 'Webcam' 0-0 Hz"));
    Plug({});
    Take().StartRecording(1);
    expectFailure("Aucun microphone detecte.");
}

TEST_F(Recorder, FallsBackToAnotherRateThenToAnotherDevice) {
    auto opened = [&] {
        Take().StartRecording(1);
        Take().StopEarly();
        return std::pair(Take().ActiveDevice(), (*microphones)[Take().ActiveDevice()].rate);
    };
    (*microphones)["Headset"].refusedRates = {44'100};
    EXPECT_EQ(opened(), std::pair(std::string("Headset"), 48'000));
    (*microphones)["Headset"].rates = {8'000, 8'000};
    EXPECT_EQ(opened(), std::pair(std::string("Headset"), 8'000));
    (*microphones)["Headset"].refusedRates = {0};
    EXPECT_EQ(opened(), std::pair(std::string("Webcam"), 44'100));
    EXPECT_TRUE(log.Has("[Mic] 'Headset' a refuse de demarrer : repli sur 'Webcam'."));
    (*microphones)["Webcam"].refusedRates = {0};
    EXPECT_EQ(opened(), std::pair(std::string("Cable A"), 44'100));
}

TEST_F(Recorder, ChoosesTheDeviceOfTheCommandLineThenOfThePlayerThenTheFirstRealOne) {
    EXPECT_EQ(MicrophoneRecorder::ResolveDevice(""), "Headset");
    EXPECT_EQ(MicrophoneRecorder::ResolveDevice("Webcam"), "Webcam");
    EXPECT_EQ(MicrophoneRecorder::ResolveDevice("Gone"), "Headset");
    EXPECT_TRUE(log.Has("[Mic] Peripherique 'Gone' introuvable, retour au choix automatique."));

    int changes = 0;
    auto watching = MicrophoneRecorder::PreferredDeviceChanged.On([&] { ++changes; });
    MicrophoneRecorder::SetPreferredDevice("");
    MicrophoneRecorder::SetPreferredDevice("Webcam");
    MicrophoneRecorder::SetPreferredDevice("Webcam");
    EXPECT_EQ(changes, 1);

    Application::SetCommandLine({"game", "-TOVRIK-mic", "cable", "-tovrik-mic"});
    MicrophoneRecorder::ResetState();
    EXPECT_EQ(MicrophoneRecorder::ResolveDevice("Webcam"), "Cable A");
    Application::SetCommandLine({"-tovrik-mic", "none such"});
    MicrophoneRecorder::ResetState();
    EXPECT_EQ(MicrophoneRecorder::ResolveDevice("Webcam"), "Webcam");
    EXPECT_TRUE(
        log.Has("[Mic] Aucun peripherique ne correspond a 'none such'. Disponibles : Cable A | Headset | "
                "Webcam"));
    Plug({"Stereo Mix", "OBS Virtual"});
    EXPECT_EQ(MicrophoneRecorder::ResolveDevice(""), "Stereo Mix");
}

struct FakeVoiceChat final : IVoiceChat {
    bool holds = true;
    bool IsAvailable() const override { return true; }
    bool Transmitting() const override { return false; }
    void SetTransmitting(bool) override {}
    bool HoldsMicrophone() const override { return holds; }
    void SetHoldsMicrophone(bool on) override { holds = on; }
    bool Listening() const override { return false; }
    void SetListening(bool) override {}
    int LocalPlayerIndex() const override { return 0; }
    void SetLocalPlayerIndex(int) override {}
    bool IsSpeaking(int) const override { return false; }
    float MicLevel() const override { return 0.7f; }
};

TEST_F(Recorder, TheMonitorShowsTheLevelAndLetsGoForTakesAndTheVoiceChat) {
    auto& headset = (*microphones)["Headset"];
    Take().BeginMonitoring();
    Pass(0.5);
    EXPECT_TRUE(headset.IsCapturing() && headset.loops);
    EXPECT_NEAR(Take().CurrentLevel(), AudioSampleUtils::ToMeterLevel(0.5f), 0.01);
    Pass(0.1, 0);  // falls slowly
    EXPECT_GT(Take().CurrentLevel(), 0.4f);

    Take().StartRecording(0.5f);
    EXPECT_FALSE(headset.loops);
    Pass(1);
    EXPECT_EQ(results.size(), 1u);
    EXPECT_TRUE(headset.IsCapturing() && headset.loops);

    FakeVoiceChat chat;
    VoiceServices::Set(&chat);
    Pass(1);
    EXPECT_FALSE(headset.IsCapturing());
    EXPECT_FLOAT_EQ(Take().CurrentLevel(), 0.7f);
    chat.holds = false;
    Pass(Frame);
    EXPECT_TRUE(headset.IsCapturing());

    Take().EndMonitoring();
    EXPECT_FALSE(headset.IsCapturing());
    EXPECT_EQ(Take().CurrentLevel(), 0);
}

TEST_F(Recorder, TheMonitorTellsWhyThereIsNoLevel) {
    auto& headset = (*microphones)["Headset"];
    headset.refusedRates = {0};
    Take().BeginMonitoring();
    Pass(5);
    EXPECT_EQ(Take().MonitorFailureReason(), "settings.micRefused");
    EXPECT_EQ(log.Count("refuse de s'ouvrir pour le vu-metre. Chat vocal : absent."), 1);  // not tried again
    headset.refusedRates = {};
    Take().BeginMonitoring();
    Pass(1);
    EXPECT_EQ(Take().MonitorFailureReason(), "");
    EXPECT_EQ(headset.starts, 1);

    microphones->StopByItself();  // unplugged and plugged in again
    Pass(2);
    EXPECT_EQ(headset.starts, 2);
    Take().EndMonitoring();
    Plug({});
    Take().BeginMonitoring();
    Pass(2);
    EXPECT_EQ(Take().MonitorFailureReason(), "settings.noMicrophone");
}

TEST(Permission, AnswersOnceWhateverThePlatformRepeats) {
    auto device = std::make_shared<FakeDevice>();
    SetDevice(device);
    std::vector<std::string> told;
    auto subscription =
        MicrophonePermission::Answered.On([&](bool granted) { told.push_back(granted ? "on" : "off"); });
    auto done = [&](bool granted) { told.push_back(granted ? "yes" : "no"); };

    MicrophonePermission::Ensure(done);
    EXPECT_EQ(told, std::vector<std::string>({"yes", "on"}));
    EXPECT_TRUE(device->microphoneQuestions.empty());
    device->microphone = MicrophoneAccess::Denied;
    for (MicrophoneAccess answer : {MicrophoneAccess::Denied, MicrophoneAccess::DeniedForever}) {
        told.clear();
        MicrophonePermission::Ensure(done);
        EXPECT_TRUE(told.empty());
        device->microphoneQuestions.back()(answer);
        device->microphoneQuestions.back()(MicrophoneAccess::Granted);
        EXPECT_EQ(told, std::vector<std::string>({"no", "off"}));
    }
    told.clear();
    MicrophonePermission::Ensure();
    device->microphoneQuestions.back()(MicrophoneAccess::Granted);
    EXPECT_EQ(told, std::vector<std::string>({"on"}));
    SetDevice(nullptr);
}

}  // namespace
}  // namespace tovrik
