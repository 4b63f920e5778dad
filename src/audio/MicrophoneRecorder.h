// Owns the microphone for everything but the voice chat: timed takes, each delivered as 16 kHz mono samples with the
// player's gain, and the live level that the settings show.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "audio/AudioSamples.h"
#include "engine/scene/PersistentSingleton.h"
#include "engine/sound/Microphone.h"

namespace tovrik {

struct RecordingResult {
    AudioSamplesRef samples;     // never none; empty when it failed
    float duration = 0;          // seconds
    bool hasSignal = false;      // louder than silence, as the player's sensitivity has it
    float deviceLagSeconds = 0;  // of the take that the device missed while it started
    std::string failureReason;   // empty on success
    bool Succeeded() const { return failureReason.empty(); }
};

class MicrophoneRecorder final : public PersistentSingleton<MicrophoneRecorder> {
public:
    static constexpr int AnalysisSampleRate = 16'000;  // of every take

    // Every take that starts ends in Finished, also when it fails or is stopped early. A second one meanwhile is
    // ignored.
    void StartRecording(float maxSeconds);
    void StopEarly();
    Event<RecordingResult> Finished;
    Event<float> Progress;  // 0 to 1, each frame of a take

    bool IsRecording() const { return isRecording; }
    float ElapsedSeconds() const { return isRecording ? captureElapsed : 0; }
    const std::string& ActiveDevice() const { return activeDevice; }  // of the current or last take

    // The level for the settings. It pauses during takes, and is the voice chat's own while that holds the microphone.
    void BeginMonitoring();
    void EndMonitoring();
    float CurrentLevel() const { return currentLevel; }  // 0 to 1, of takes too
    Event<float> Level;
    const std::string& MonitorFailureReason() const { return monitorFailureReason; }  // a text key, or empty

    static bool HasMicrophone() { return !AvailableDevices().empty(); }
    static std::vector<std::string> AvailableDevices();
    static std::string PreferredDevice();  // the player's choice, or empty
    static void SetPreferredDevice(const std::string& device);
    static inline Event<> PreferredDeviceChanged;
    static const std::string& CommandLineDevice();  // forced by "-tovrik-mic" and a part of its name, or empty
    static std::string ResolveDevice(const std::string& preferred);  // the one to open; empty without any
    static bool IsVirtualDevice(const std::string& name);            // sound from a program, not from a voice
    static float SilenceRmsThreshold();

    static void ResetState();

private:
    void OnSingletonAwake() override;
    void Frame() override;
    void Destroyed() override;

    Routine<> Capture(float maxSeconds);
    void Complete();
    void Fail(const std::string& reason);
    std::string OpenAnyDevice(const std::string& preferred, int seconds);  // for a take; the one that opened, or empty
    // None when it refuses every rate.
    std::shared_ptr<IMicrophoneCapture> OpenDevice(const std::string& device, bool loops, int seconds);

    void OpenMonitor();
    void CloseMonitor();
    static std::optional<float> MeasureLevel(IMicrophoneCapture& capture);  // none before there is enough to measure
    void PushLevel(std::optional<float> target);

    std::string activeDevice;
    std::shared_ptr<IMicrophoneCapture> takeCapture;
    int captureRate = 0;
    bool isRecording = false;
    int takeNumber = 0;
    float captureElapsed = 0;  // seconds of real time
    float currentLevel = 0;

    bool isMonitoring = false;
    std::shared_ptr<IMicrophoneCapture> monitor;  // none: closed
    std::string monitorRefusedDevice;             // not tried again until monitoring begins anew
    std::string monitorFailureReason;
    double nextMonitorAttempt = 0;

    static inline std::optional<std::string> commandLineDevice;  // none: not read yet
};

}  // namespace tovrik
