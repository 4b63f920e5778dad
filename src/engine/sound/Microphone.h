// Capture devices, as the recorder and the voice chat see them. The platform supplies one; tests supply a fake.
#pragma once
#include <memory>
#include <string>
#include <vector>

namespace tovrik {

enum class MicrophoneStart : unsigned char { Started, UnknownDevice, Refused };

class IMicrophone {
public:
    virtual ~IMicrophone() = default;
    virtual std::vector<std::string> Names() = 0;
    struct Rates {
        int lowest = 0, highest = 0;  // both 0: any rate
    };
    virtual Rates AcceptedRates(const std::string& name) = 0;

    // An empty name is the first device. A looping capture starts over at its beginning when it is full.
    virtual MicrophoneStart Start(const std::string& name, bool loops, int seconds, int rate) = 0;
    // What was captured stays readable until the next start, also when the device stopped by itself: because it was
    // unplugged, or full.
    virtual void End(const std::string& name) = 0;
    virtual bool IsCapturing(const std::string& name) = 0;
    virtual int Position(const std::string& name) = 0;  // samples written; counts from the first that arrives
    virtual std::vector<float> Read(const std::string& name, int from, int count) = 0;  // mono
};

// The microphone in use. Without one from the platform: no devices.
IMicrophone& Microphone();
void SetMicrophone(std::shared_ptr<IMicrophone> microphone);

}  // namespace tovrik
