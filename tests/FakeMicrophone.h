// Microphones for tests: they hear what the test feeds them, refuse, and vanish on request.
#pragma once
#include <algorithm>
#include <atomic>
#include <cmath>
#include <mutex>
#include <span>

#include "engine/sound/Microphone.h"

namespace tovrik {

class FakeMicrophone final : public IMicrophone {
    struct Capture final : IMicrophoneCapture {
        Wish wish;
        std::vector<float> buffer;
        std::size_t position = 0;
        std::atomic<bool> isRunning = true;
        std::mutex guard;  // a test may speak on a thread of its own

        explicit Capture(Wish wanted)
            : wish(std::move(wanted)), buffer(std::size_t(wish.seconds) * std::size_t(wish.rate)) {}
        void Hear(std::span<const float> sound) {
            std::lock_guard lock(guard);
            if (isRunning && wish.listener) wish.listener(sound);
            for (float sample : sound) {
                if (!isRunning) break;
                buffer[position++] = sample;
                if (position == buffer.size()) (wish.loops ? position = 0 : isRunning = false);
            }
        }
        void End() override {
            std::lock_guard lock(guard);  // no listener is called after this
            isRunning = false;
        }
        ~Capture() override { End(); }
        bool IsCapturing() override { return isRunning; }
        int Position() override {
            std::lock_guard lock(guard);
            return int(position);
        }
        std::vector<float> Read(int from, int count) override {
            if (from < 0 || count <= 0) return {};
            std::lock_guard lock(guard);
            const auto first = std::min(std::size_t(from), buffer.size());
            const auto end = std::min(first + std::size_t(count), buffer.size());
            return {buffer.begin() + std::ptrdiff_t(first), buffer.begin() + std::ptrdiff_t(end)};
        }
    };

public:
    struct Device {
        std::string name;
        Rates rates;
        std::vector<int> refusedRates;  // {0}: refuses every rate
        int starts = 0;                 // and what the last one asked for:
        int rate = 0, seconds = 0;
        bool loops = false;
        std::vector<std::weak_ptr<Capture>> captures;

        bool IsCapturing() const {
            return std::ranges::any_of(captures, [](const auto& one) {
                const auto capture = one.lock();
                return capture && capture->isRunning;
            });
        }
    };
    std::vector<Device> devices;

    explicit FakeMicrophone(const std::vector<std::string>& names) {
        for (const std::string& name : names) devices.push_back({.name = name});
    }

    // What all captures hear next, or those of one device, at their own rate. Any thread may speak.
    void Hear(std::span<const float> sound, const std::string& name = "") {
        ForEach([&](Capture& capture) { capture.Hear(sound); }, name);
    }
    void HearTone(double seconds, float level = 0.5f, double hertz = 440) {
        ForEach([&](Capture& capture) {
            std::vector<float> tone(std::size_t(std::lround(seconds * capture.wish.rate)));
            for (std::size_t i = 0; i < tone.size(); ++i)
                tone[i] = level * float(std::sin(2 * M_PI * hertz * double(i) / capture.wish.rate));
            capture.Hear(tone);
        });
    }
    void StopByItself() {
        ForEach([](Capture& capture) { capture.isRunning = false; });
    }
    Device& operator[](const std::string& name) { return *Find(name); }

    std::vector<std::string> Names() override {
        std::vector<std::string> names;
        names.reserve(devices.size());
        for (const Device& device : devices) names.push_back(device.name);
        return names;
    }
    Rates AcceptedRates(const std::string& name) override { return Find(name) ? Find(name)->rates : Rates{}; }
    bool IsCapturing(const std::string& name) override { return Find(name) && Find(name)->IsCapturing(); }
    Answer Start(const std::string& name, Wish wish) override {
        Device* device = Find(name);
        if (!device) return {};
        if (std::ranges::any_of(device->refusedRates,
                                [&](int refused) { return refused == 0 || refused == wish.rate; }))
            return {MicrophoneStart::Refused, nullptr};
        device->loops = wish.loops;
        device->seconds = wish.seconds;
        device->rate = wish.rate;
        ++device->starts;
        auto capture = std::make_shared<Capture>(std::move(wish));
        std::lock_guard lock(guard);
        std::erase_if(device->captures, [](const auto& one) { return one.expired(); });
        device->captures.push_back(capture);
        return {MicrophoneStart::Started, std::move(capture)};
    }

private:
    template <class Use> void ForEach(Use use, const std::string& name = "") {
        std::vector<std::shared_ptr<Capture>> all;
        {
            std::lock_guard lock(guard);
            for (const Device& device : devices)
                for (const auto& one : device.captures)
                    if (auto capture = one.lock(); capture && (name.empty() || name == device.name))
                        all.push_back(std::move(capture));
        }
        for (const auto& capture : all) use(*capture);
    }
    Device* Find(const std::string& name) {
        if (name.empty()) return devices.empty() ? nullptr : devices.data();
        const auto found = std::ranges::find(devices, name, &Device::name);
        return found == devices.end() ? nullptr : &*found;
    }
    std::mutex guard;  // of the captures
};

}  // namespace tovrik
