// Which microphone is used, and how it is opened.
#include "audio/MicrophoneRecorder.h"

#include <algorithm>
#include <array>

#include "core/audio/MicrophoneSensitivity.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "engine/device/Application.h"
#include "engine/sound/Microphone.h"

namespace tovrik {

namespace {

constexpr const char* PreferredDeviceKey = "tovrik.audio.inputDevice";
constexpr const char* DeviceArgument = "-tovrik-mic";
constexpr std::array RatesToTry = {44'100, 48'000, 16'000};
constexpr std::array VirtualDeviceMarkers = {"voicemeeter", "cable",    "virtual",  "stereo mix", "what u hear",
                                             "mix stereo",  "wave out", "loopback", "obs"};

std::string DescribeDevices() {
    const auto names = Microphone().Names();
    if (names.empty()) return "Aucun peripherique enumere.";
    std::vector<std::string> entries;
    for (const std::string& name : names) {
        const auto rates = Microphone().AcceptedRates(name);
        std::string entry = "[" + std::to_string(entries.size()) + "] '" + name + "' ";
        entry += std::to_string(rates.lowest) + "-" + std::to_string(rates.highest) + " Hz";
        if (Microphone().IsCapturing(name)) entry += " DEJA OUVERT";
        if (MicrophoneRecorder::IsVirtualDevice(name)) entry += " (virtuel)";
        entries.push_back(std::move(entry));
    }
    return "Peripheriques : " + Join(entries, " | ");
}

std::string ReadCommandLineDevice() {
    const auto& arguments = Application::CommandLine();
    for (std::size_t i = 0; i + 1 < arguments.size(); ++i) {
        if (!EqualsIgnoreCase(arguments[i], DeviceArgument)) continue;
        const std::string& fragment = arguments[i + 1];
        const auto names = Microphone().Names();
        for (const std::string& name : names)
            if (ToLower(name).find(ToLower(fragment)) != std::string::npos) {
                Log::Info("[Mic] Peripherique impose par la ligne de commande : '" + name + "'.");
                return name;
            }
        Log::Warning("[Mic] Aucun peripherique ne correspond a '" + fragment +
                     "'. Disponibles : " + Join(names, " | "));
        return "";
    }
    return "";
}

}  // namespace

std::vector<std::string> MicrophoneRecorder::AvailableDevices() { return Microphone().Names(); }

std::string MicrophoneRecorder::PreferredDevice() { return Settings::GetText(PreferredDeviceKey); }

void MicrophoneRecorder::SetPreferredDevice(const std::string& device) {
    if (device == PreferredDevice()) return;
    Settings::SetText(PreferredDeviceKey, device);
    Settings::Save();
    PreferredDeviceChanged.Raise();
}

const std::string& MicrophoneRecorder::CommandLineDevice() {
    if (!commandLineDevice) commandLineDevice = ReadCommandLineDevice();
    return *commandLineDevice;
}

void MicrophoneRecorder::ResetState() {
    commandLineDevice.reset();
    PreferredDeviceChanged.Clear();
}

std::string MicrophoneRecorder::ResolveDevice(const std::string& preferred) {
    const auto names = AvailableDevices();
    if (names.empty()) return "";
    if (!CommandLineDevice().empty()) return CommandLineDevice();
    if (!preferred.empty()) {
        if (std::ranges::find(names, preferred) != names.end()) return preferred;
        Log::Warning("[Mic] Peripherique '" + preferred + "' introuvable, retour au choix automatique.");
    }
    const auto real = std::ranges::find_if_not(names, IsVirtualDevice);
    return real == names.end() ? names.front() : *real;
}

bool MicrophoneRecorder::IsVirtualDevice(const std::string& name) {
    return std::ranges::any_of(VirtualDeviceMarkers, [lower = ToLower(name)](const char* marker) {
        return lower.find(marker) != std::string::npos;
    });
}

float MicrophoneRecorder::SilenceRmsThreshold() { return MicrophoneSensitivity::TakeSilenceRms(); }

std::string MicrophoneRecorder::OpenAnyDevice(const std::string& preferred, int seconds) {
    takeCapture = OpenDevice(preferred, false, seconds);
    if (takeCapture) return preferred;
    for (bool isVirtual : {false, true})  // real ones first
        for (const std::string& device : AvailableDevices()) {
            if (device == preferred || IsVirtualDevice(device) != isVirtual) continue;
            takeCapture = OpenDevice(device, false, seconds);
            if (takeCapture) return device;
        }
    return "";
}

std::shared_ptr<IMicrophoneCapture> MicrophoneRecorder::OpenDevice(const std::string& device, bool loops, int seconds) {
    const auto accepted = Microphone().AcceptedRates(device);
    const bool takesAnyRate = accepted.lowest == 0 && accepted.highest == 0;
    std::vector<int> tried;
    std::string notes;
    for (int rate : RatesToTry) {
        if (!takesAnyRate) rate = std::min(std::max(rate, accepted.lowest), accepted.highest);
        if (std::ranges::find(tried, rate) != tried.end()) continue;
        tried.push_back(rate);
        auto [outcome, capture] = Microphone().Start(device, {.loops = loops, .seconds = seconds, .rate = rate});
        if (outcome == MicrophoneStart::Started) {
            captureRate = rate;
            return capture;
        }
        notes += std::to_string(rate);
        if (outcome == MicrophoneStart::UnknownDevice) {
            notes += " Hz: absent (peripherique inconnu) | ";
            break;
        }
        notes += " Hz: refuse | ";
    }
    captureRate = 0;
    Log::Warning("[Mic] '" + device + "' n'a accepte aucune frequence. " + "Tente : " + notes +
                 Format("duree {0}s, boucle {1}. ", seconds, loops) + DescribeDevices());
    return nullptr;
}

}  // namespace tovrik
