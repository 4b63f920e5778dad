// Microphones for tests: they hear what the test feeds them, refuse, and vanish on request.
#pragma once
#include <algorithm>
#include <cmath>
#include <span>

#include "engine/sound/Microphone.h"

namespace tovrik {

class FakeMicrophone final : public IMicrophone {
public:
    struct Device {
        std::string name;
        Rates rates;
        std::vector<int> refusedRates;  // {0}: refuses every rate
        bool isCapturing = false, loops = false;
        int rate = 0, seconds = 0, starts = 0;
        std::size_t position = 0;
        std::vector<float> buffer;
    };
    std::vector<Device> devices;

    explicit FakeMicrophone(const std::vector<std::string>& names) {
        for (const std::string& name : names) devices.push_back({.name = name});
    }

    // What the capturing microphones hear next, at their own rate.
    void Hear(std::span<const float> sound) {
        for (Device& device : devices)
            for (float sample : sound) {
                if (!device.isCapturing) break;
                device.buffer[device.position++] = sample;
                if (device.position < device.buffer.size()) continue;
                if (device.loops)
                    device.position = 0;
                else
                    device.isCapturing = false;
            }
    }
    void HearTone(double seconds, float level = 0.5f, double hertz = 440) {
        for (Device& device : devices) {
            if (!device.isCapturing) continue;
            std::vector<float> tone(std::size_t(std::lround(seconds * device.rate)));
            for (std::size_t i = 0; i < tone.size(); ++i)
                tone[i] = level * float(std::sin(2 * M_PI * hertz * double(i) / device.rate));
            Hear(tone);
            return;
        }
    }
    void StopByItself() {
        for (Device& device : devices) device.isCapturing = false;
    }
    Device& operator[](const std::string& name) { return *Find(name); }

    std::vector<std::string> Names() override {
        std::vector<std::string> names;
        for (const Device& device : devices) names.push_back(device.name);
        return names;
    }
    Rates AcceptedRates(const std::string& name) override { return Find(name) ? Find(name)->rates : Rates{}; }
    MicrophoneStart Start(const std::string& name, bool loops, int seconds, int rate) override {
        Device* device = Find(name);
        if (!device) return MicrophoneStart::UnknownDevice;
        if (std::ranges::any_of(device->refusedRates, [&](int refused) { return refused == 0 || refused == rate; }))
            return MicrophoneStart::Refused;
        device->isCapturing = true;
        device->loops = loops;
        device->seconds = seconds;
        device->rate = rate;
        device->position = 0;
        device->buffer.assign(std::size_t(seconds) * std::size_t(rate), 0);
        ++device->starts;
        return MicrophoneStart::Started;
    }
    void End(const std::string& name) override {
        if (Device* device = Find(name)) device->isCapturing = false;
    }
    bool IsCapturing(const std::string& name) override { return Find(name) && Find(name)->isCapturing; }
    int Position(const std::string& name) override { return Find(name) ? int(Find(name)->position) : 0; }
    std::vector<float> Read(const std::string& name, int from, int count) override {
        const Device* device = Find(name);
        if (!device || from < 0 || count <= 0) return {};
        const auto first = std::min(std::size_t(from), device->buffer.size());
        const auto end = std::min(first + std::size_t(count), device->buffer.size());
        return {device->buffer.begin() + std::ptrdiff_t(first), device->buffer.begin() + std::ptrdiff_t(end)};
    }

private:
    Device* Find(const std::string& name) {
        if (name.empty()) return devices.empty() ? nullptr : devices.data();
        const auto found = std::ranges::find(devices, name, &Device::name);
        return found == devices.end() ? nullptr : &*found;
    }
};

}  // namespace tovrik
