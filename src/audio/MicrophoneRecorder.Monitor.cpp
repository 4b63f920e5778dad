// The live level of the microphone.
#include "audio/MicrophoneRecorder.h"

#include <algorithm>

#include "audio/AudioSampleUtils.h"
#include "core/audio/MicrophoneSensitivity.h"
#include "engine/base/Log.h"
#include "engine/sound/Microphone.h"
#include "networking/VoiceServices.h"

namespace tovrik {

namespace {
constexpr int LevelWindow = 1024;              // samples a measurement
constexpr float LevelReleasePerSecond = 2.5f;  // the shown level falls no faster
constexpr double SecondsBetweenAttempts = 1;

std::string DescribeVoiceChat() {
    const IVoiceChat* chat = VoiceServices::Current();
    return !chat ? "absent" : chat->HoldsMicrophone() ? "tient le micro" : "present, micro rendu";
}
}  // namespace

void MicrophoneRecorder::BeginMonitoring() {
    isMonitoring = true;
    monitorRefusedDevice.clear();
    monitorFailureReason.clear();
}

void MicrophoneRecorder::EndMonitoring() {
    isMonitoring = false;
    CloseMonitor();
    monitorFailureReason.clear();
    if (!isRecording) currentLevel = 0;
}

void MicrophoneRecorder::Frame() {
    if (!isMonitoring || isRecording) {
        CloseMonitor();
        return;
    }
    if (const IVoiceChat* chat = VoiceServices::Current(); chat && chat->HoldsMicrophone()) {
        CloseMonitor();
        monitorFailureReason.clear();
        PushLevel(chat->MicLevel());
        return;
    }
    // An unplugged microphone would show its last level for good.
    if (monitor && !monitor->IsCapturing()) {
        CloseMonitor();
        nextMonitorAttempt = world->realTime + SecondsBetweenAttempts;
    }
    if (!monitor && world->realTime >= nextMonitorAttempt) {
        nextMonitorAttempt = world->realTime + SecondsBetweenAttempts;
        OpenMonitor();
    }
    PushLevel(monitor ? MeasureLevel(*monitor) : 0);
}

void MicrophoneRecorder::OpenMonitor() {
    const std::string device = ResolveDevice(PreferredDevice());
    if (device.empty()) {
        monitorFailureReason = "settings.noMicrophone";
        return;
    }
    if (device == monitorRefusedDevice) return;
    monitor = OpenDevice(device, true, 1);
    if (monitor) {
        monitorFailureReason.clear();
        return;
    }
    monitorRefusedDevice = device;
    monitorFailureReason = "settings.micRefused";
    Log::Warning("[Mic] '" + device + "' refuse de s'ouvrir pour le vu-metre. Chat vocal : " + DescribeVoiceChat() +
                 ".");
}

void MicrophoneRecorder::CloseMonitor() {
    if (!monitor) return;
    nextMonitorAttempt = 0;
    monitor.reset();
}

std::optional<float> MicrophoneRecorder::MeasureLevel(IMicrophoneCapture& capture) {
    const int position = capture.Position();
    if (position < LevelWindow) return {};
    const float peak = AudioSampleUtils::Peak(capture.Read(position - LevelWindow, LevelWindow));
    return AudioSampleUtils::ToMeterLevel(peak * MicrophoneSensitivity::Gain());
}

void MicrophoneRecorder::PushLevel(std::optional<float> target) {
    if (!target) return;
    currentLevel = std::max(*target, currentLevel - LevelReleasePerSecond * float(world->realDelta));
    Level.Raise(currentLevel);
}

}  // namespace tovrik
