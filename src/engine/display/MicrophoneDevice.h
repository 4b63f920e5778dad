// The machine's microphones. Each is opened by its name: a default one would be swapped for another unnoticed when it
// is unplugged. What a lost microphone captured stays readable.
#pragma once
#include <map>

#include "engine/sound/Microphone.h"

namespace tovrik {

class MicrophoneDevice final : public IMicrophone {
public:
    MicrophoneDevice();
    ~MicrophoneDevice() override;

    std::vector<std::string> Names() override;
    Rates AcceptedRates(const std::string& name) override;  // its own, if known: any other is converted
    MicrophoneStart Start(const std::string& name, bool loops, int seconds, int rate) override;
    void End(const std::string& name) override;
    bool IsCapturing(const std::string& name) override;
    int Position(const std::string& name) override;
    std::vector<float> Read(const std::string& name, int from, int count) override;

private:
    struct Capture;
    Capture* Find(const std::string& name);
    std::string Resolve(const std::string& name);  // an empty name is the first device
    std::map<std::string, std::unique_ptr<Capture>> captures;
    bool hasSystem = false;
};

}  // namespace tovrik
