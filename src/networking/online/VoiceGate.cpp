/*
 * Lets a frame through or answers an empty one. With the level gate on, a frame whose peak reaches
 * the threshold keeps it open for hangMs.
 */
#include "networking/online/VoiceGate.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "engine/base/Format.h"
#include "engine/base/Log.h"

namespace tovrik {

void VoiceGate::OnLocalVoiceCreated() {
    lastLoudMs = Never;
    isLoud = false;
    attached = true;
    Log::Info("[Voix] Porte de sortie posee en queue de chaine" +
              (levelGate ? Format(", seuil de niveau a {0:0.0000} tenu ici.", threshold.load()) : "."));
}

VoiceGate::Frame VoiceGate::Process(Frame frame, double now) {
    if (!open) return {};
    if (!levelGate || frame.empty()) return frame;
    int peak = 0;
    for (const std::int16_t sample : frame) peak = std::max(peak, std::abs(int(sample)));
    const std::int64_t nowMs = std::llround(now * 1000);
    if (float(peak) / 32768 >= threshold) lastLoudMs = nowMs;
    // With 500 ms, a loud frame at 1000 lets quiet ones pass up to and including 1500. Never lies
    // so far back that this stays false until the first loud frame.
    isLoud = nowMs - lastLoudMs <= hangMs;
    return isLoud ? frame : Frame();
}

}  // namespace tovrik
