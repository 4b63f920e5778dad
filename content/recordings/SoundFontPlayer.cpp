#include "SoundFontPlayer.h"

#include <algorithm>
#include <fluidsynth.h>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <tuple>

namespace tovrik {

// All synthesisers share the samples that are loaded, and may crash when one loads or drops some while another does.
static std::mutex loading;

static void Delete(fluid_synth_t* synth) {
    const std::scoped_lock lock(loading);
    delete_fluid_synth(synth);
}

std::vector<Samples> PlaySoundFont(const Song& song, const std::string& soundFont) {
    struct Event {
        long frame;
        int channel, kind, key, value;  // kind 0 = off, 1 = bend, 2 = on
    };
    std::vector<Event> events;
    constexpr long block = 64;  // the player starts notes at these steps, which must fall alike in each pass
    const long length = (song.FrameAt(song.beats) + block - 1) / block * block;
    // The first pass fills the room, the second is kept. The third is needed for a moment, to close the seam.
    constexpr long seam = SampleRate / 50;
    const int passes = song.loop ? 3 : 1;
    for (int pass = 0; pass < passes; ++pass)
        for (size_t p = 0; p < song.parts.size(); ++p)
            for (const Note& note : song.parts[p].notes) {
                const int channel = int(p < 9 ? p : p + 1), used = song.parts[p].program >= DrumKits ? 9 : channel;
                const long on = pass * length + song.FrameAt(note.at),
                           off = pass * length + song.FrameAt(note.at + note.length);
                events.push_back({on, used, 1, 0, 8192});
                events.push_back({on, used, 2, note.key, note.velocity});
                events.push_back({off, used, 0, note.key, 0});
                for (long t = on; note.slide && t < off; t += 256) {
                    const double semitones = SlideAt(note, double(t - on) / double(off - on));
                    events.push_back({t, used, 1, 0, int(8192 + 8191 * semitones / 12)});
                }
            }
    std::ranges::sort(events, {},
                      [](const Event& e) { return std::tuple(e.frame, e.kind, e.channel, e.key, e.value); });

    std::unique_ptr<fluid_settings_t, void (*)(fluid_settings_t*)> settings(new_fluid_settings(),
                                                                            delete_fluid_settings);
    fluid_settings_setnum(settings.get(), "synth.sample-rate", SampleRate);
    fluid_settings_setnum(settings.get(), "synth.gain", 0.4);
    fluid_settings_setint(settings.get(), "synth.dynamic-sample-loading", 1);  // only the instruments used
    fluid_settings_setint(settings.get(), "synth.chorus.active", 0);  // its slow wave would not close at the seam
    fluid_settings_setnum(settings.get(), "synth.reverb.room-size", 0.4);
    fluid_settings_setnum(settings.get(), "synth.reverb.level", 0.5);
    std::unique_ptr<fluid_synth_t, void (*)(fluid_synth_t*)> synth(nullptr, Delete);
    std::unique_lock lock(loading);
    synth.reset(new_fluid_synth(settings.get()));
    if (fluid_synth_sfload(synth.get(), soundFont.c_str(), 1) < 0) throw std::runtime_error("cannot read " + soundFont);
    for (size_t p = 0; p < song.parts.size(); ++p) {
        const Part& part = song.parts[p];
        const bool drums = part.program >= DrumKits;
        const int channel = drums ? 9 : int(p < 9 ? p : p + 1);
        if (drums) fluid_synth_bank_select(synth.get(), channel, 128);
        fluid_synth_program_change(synth.get(), channel, drums ? part.program - DrumKits : part.program);
        fluid_synth_pitch_wheel_sens(synth.get(), channel, 12);
        fluid_synth_cc(synth.get(), channel, 7, part.volume);
        fluid_synth_cc(synth.get(), channel, 10, part.pan);
    }
    lock.unlock();

    const long total = song.loop ? 2 * length + seam : length + 2L * SampleRate;
    std::vector<Samples> out(2, Samples(size_t(total)));
    long at = 0;
    auto run = [&](long until) {
        until = std::min(until, total);
        if (until > at)
            fluid_synth_write_float(synth.get(), int(until - at), out[0].data(), int(at), 1, out[1].data(), int(at), 1);
        at = std::max(at, until);
    };
    for (const Event& e : events) {
        if (e.frame >= total) break;
        run(e.frame);
        if (e.kind == 2) fluid_synth_noteon(synth.get(), e.channel, e.key, e.value);
        if (e.kind == 1) fluid_synth_pitch_bend(synth.get(), e.channel, e.value);
        if (e.kind == 0) fluid_synth_noteoff(synth.get(), e.channel, e.key);
    }
    run(total);
    if (song.loop)
        for (Samples& side : out) {
            for (long i = 0; i < seam; ++i) {
                const float way = float(i) / seam, next = side[size_t(2 * length + i)];
                side[size_t(length + i)] = next + way * (side[size_t(length + i)] - next);
            }
            side = Samples(side.begin() + length, side.begin() + 2 * length);
        }
    return out;
}

}  // namespace tovrik
