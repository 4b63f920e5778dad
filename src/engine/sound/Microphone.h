// Capture devices, as the recorder and the voice chat see them. The platform supplies one; tests supply a fake.
#pragma once
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace tovrik {

// One recording from one microphone, mono. Whoever started it ends it, or lets it go: others of the same device go on.
class IMicrophoneCapture {
public:
    virtual ~IMicrophoneCapture() = default;
    // What was captured stays readable, also when the device stopped by itself: because it was unplugged, or full.
    virtual void End() = 0;
    virtual bool IsCapturing() = 0;
    virtual int Position() = 0;  // samples written; counts from the first that arrives
    virtual std::vector<float> Read(int from, int count) = 0;
};

enum class MicrophoneStart : unsigned char { Started, UnknownDevice, Refused };

class IMicrophone {
public:
    virtual ~IMicrophone() = default;
    virtual std::vector<std::string> Names() = 0;
    struct Rates {
        int lowest = 0, highest = 0;  // both 0: any rate
    };
    virtual Rates AcceptedRates(const std::string& name) = 0;
    virtual bool IsCapturing(const std::string& name) = 0;  // for anybody

    // Hears each block as it arrives, on the device's thread, until the capture ends: not once more after that.
    using Listener = std::function<void(std::span<const float> block)>;
    struct Wish {
        bool loops = false;  // starts over at its beginning when it is full
        int seconds = 1;
        int rate = 48'000;
        Listener listener;
    };
    struct Answer {
        MicrophoneStart outcome = MicrophoneStart::UnknownDevice;
        std::shared_ptr<IMicrophoneCapture> capture;  // none unless it started
    };
    virtual Answer Start(const std::string& name, Wish wish) = 0;  // an empty name is the first device
};

// The microphone in use. Without one from the platform: no devices.
IMicrophone& Microphone();
void SetMicrophone(std::shared_ptr<IMicrophone> microphone);

}  // namespace tovrik
