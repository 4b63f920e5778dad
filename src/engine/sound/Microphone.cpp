/*
 * Holds the one microphone in use, at first an empty one that knows no devices and starts nothing.
 */
#include "engine/sound/Microphone.h"

#include <utility>

namespace tovrik {

namespace {

class NoMicrophone final : public IMicrophone {
    std::vector<std::string> Names() override { return {}; }
    Rates AcceptedRates(const std::string&) override { return {}; }
    bool IsCapturing(const std::string&) override { return false; }
    Answer Start(const std::string&, Wish) override { return {}; }
};

std::shared_ptr<IMicrophone>& Current() {
    static std::shared_ptr<IMicrophone> current = std::make_shared<NoMicrophone>();
    return current;
}

}  // namespace

IMicrophone& Microphone() { return *Current(); }

// Null brings the empty one back, so that Microphone has something to refer to. References taken
// earlier may end here.
void SetMicrophone(std::shared_ptr<IMicrophone> microphone) {
    Current() = microphone ? std::move(microphone) : std::make_shared<NoMicrophone>();
}

}  // namespace tovrik
