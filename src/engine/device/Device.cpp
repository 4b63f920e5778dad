#include "engine/device/Device.h"

#include <utility>

namespace tovrik {

namespace {

// What holds on a machine that nothing is known of: it tells nothing about itself and has no services, but its
// microphone needs no permission.
class PlainDevice final : public IDevice {
    std::string Language() override { return "en"; }
    std::string Country() override { return ""; }
    std::string Id() override { return ""; }
    std::string Model() override { return ""; }
    std::string SystemName() override { return ""; }
    std::optional<std::vector<AudioOutput>> AudioOutputs() override { return {}; }
    bool OpenWebAddress(const std::string&) override { return false; }
    bool OpenFolder(const Path&) override { return false; }
    std::string Clipboard() override { return clipboard; }
    void SetClipboard(const std::string& text) override { clipboard = text; }
    bool Share(const std::string&, const std::string&) override { return false; }
    bool RequestReview() override { return false; }
    MicrophoneAccess MicrophoneState() override { return MicrophoneAccess::Granted; }
    void AskForMicrophone(std::function<void(MicrophoneAccess)> done) override { done(MicrophoneAccess::Granted); }
    std::string clipboard;  // the game's own
};

std::shared_ptr<IDevice>& Current() {
    static std::shared_ptr<IDevice> current = std::make_shared<PlainDevice>();
    return current;
}

}  // namespace

IDevice& Device() { return *Current(); }

void SetDevice(std::shared_ptr<IDevice> device) {
    Current() = device ? std::move(device) : std::make_shared<PlainDevice>();
}

}  // namespace tovrik
