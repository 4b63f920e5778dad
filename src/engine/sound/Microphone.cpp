#include "engine/sound/Microphone.h"

#include <utility>

namespace tovrik {

namespace {

class NoMicrophone final : public IMicrophone {
    std::vector<std::string> Names() override { return {}; }
    Rates AcceptedRates(const std::string&) override { return {}; }
    MicrophoneStart Start(const std::string&, bool, int, int) override { return MicrophoneStart::UnknownDevice; }
    void End(const std::string&) override {}
    bool IsCapturing(const std::string&) override { return false; }
    int Position(const std::string&) override { return 0; }
    std::vector<float> Read(const std::string&, int, int) override { return {}; }
};

std::shared_ptr<IMicrophone>& Current() {
    static std::shared_ptr<IMicrophone> current = std::make_shared<NoMicrophone>();
    return current;
}

}  // namespace

IMicrophone& Microphone() { return *Current(); }

void SetMicrophone(std::shared_ptr<IMicrophone> microphone) {
    Current() = microphone ? std::move(microphone) : std::make_shared<NoMicrophone>();
}

}  // namespace tovrik
