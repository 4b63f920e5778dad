// Stands last on the local voice's way out, behind the echo canceller: nothing passes while it is closed, so that the
// chain before it can keep running and keep what it has learned. It may also hold back all that is no voice.
#pragma once
#include <atomic>
#include <cstdint>

#include "engine/net/VoiceSender.h"

namespace tovrik {

class VoiceGate final : public IVoiceProcessor {
public:
    // Set by the game, read by the voice thread.
    std::atomic<bool> open = false;
    std::atomic<bool> levelGate = false;   // only a loud enough voice passes, and what follows it
    std::atomic<float> threshold = 0.01f;  // of a frame's peak; 1 is full scale
    std::atomic<int> hangMs = 500;         // that the gate stays open after the last loud frame

    void OnLocalVoiceCreated();  // a microphone begins: the level gate is closed until somebody speaks
    void OnLocalVoiceRemoved() { attached = false; }
    bool Attached() const { return attached; }
    bool Passing() const { return !levelGate || isLoud; }  // as of the last frame

    Frame Process(Frame frame, double now) override;

private:
    static constexpr std::int64_t Never = -(std::int64_t(1) << 50);
    std::atomic<bool> attached = false, isLoud = false;
    std::atomic<std::int64_t> lastLoudMs = Never;
};

}  // namespace tovrik
