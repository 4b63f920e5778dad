#include "Synthesiser.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <random>

#include "Instruments.h"

namespace tovrik {

namespace {

using std::numbers::pi;

// A sine of its own within a tone. Struck and plucked instruments let the high ones die first.
struct Partial {
    double ratio, level;
    double decay = 0;  // seconds until a third is left; 0 sounds as long as the note
};

struct Instrument {
    std::vector<Partial> partials;
    double gain = 1;  // evens the instruments out
    double attack = 0.005, release = 0.06;
    double vibrato = 0;  // semitones
    double breath = 0;
};

// A harmonic spectrum that falls by this factor from one partial to the next; even ones may be weaker.
std::vector<Partial> Harmonics(int count, double fall, double evenLevel = 1, double decay = 0) {
    std::vector<Partial> partials;
    double level = 1;
    for (int i = 1; i <= count; ++i, level *= fall)
        partials.push_back({double(i), i % 2 ? level : level * evenLevel, decay / (1 + 0.35 * (i - 1))});
    return partials;
}

// Wooden and metal bars: their partials are no multiples of the lowest.
std::vector<Partial> Bar(double decay, double brightness) {
    return {{1, 1, decay}, {3.93, brightness, decay * 0.3}, {9.5, brightness * 0.5, decay * 0.12}};
}

Instrument ChooseInstrument(int program) {
    switch (program) {
        case Piano: return {Harmonics(9, 0.55, 1, 0.9), 0.5, 0.003, 0.15};
        case HonkyTonk: {  // two strings a note, which disagree
            std::vector<Partial> strings = Harmonics(8, 0.6, 1, 0.6);
            for (const Partial& partial : Harmonics(8, 0.6, 1, 0.6))
                strings.push_back({partial.ratio * 1.007, partial.level, partial.decay});
            return {strings, 0.3, 0.003, 0.12};
        }
        case Guitar: return {Harmonics(10, 0.62, 0.85, 0.35), 0.42, 0.002, 0.08};
        case Marimba: return {{{1, 1, 0.3}, {3.98, 0.2, 0.08}, {9.9, 0.05, 0.03}}, 0.6, 0.002, 0.15};
        case Celesta: return {{{1, 1, 0.9}, {4, 0.28, 0.3}, {6.1, 0.06, 0.1}}, 0.46, 0.002, 0.3};
        case Glockenspiel: return {{{1, 1, 0.8}, {2.76, 0.3, 0.4}, {5.4, 0.12, 0.15}}, 0.45, 0.001, 0.4};
        case Xylophone: return {Bar(0.16, 0.4), 0.33, 0.001, 0.2};
        case Bells:
            return {{{0.5, 0.5, 2.4}, {1, 1, 1.8}, {1.19, 0.5, 1.4}, {2, 0.5, 0.9}, {2.74, 0.3, 0.5}, {4.1, 0.2, 0.25}},
                    0.34,
                    0.002,
                    0.8};
        case Organ: return {{{0.5, 0.6}, {1, 1}, {2, 0.6}, {3, 0.35}, {4, 0.25}, {6, 0.12}}, 0.42, 0.02, 0.08};
        case Bass: return {Harmonics(7, 0.45, 0.8, 0.55), 1.09, 0.006, 0.07};
        case Pizzicato: return {Harmonics(8, 0.55, 0.8, 0.18), 0.65, 0.002, 0.1};
        case Banjo: return {Harmonics(14, 0.78, 0.9, 0.22), 0.7, 0.001, 0.06};
        case Strings: return {Harmonics(12, 0.72), 0.28, 0.05, 0.16, 0.10};
        case Oohs: return {Harmonics(4, 0.28), 0.58, 0.06, 0.14, 0.16, 0.02};
        case SynthVoice: return {Harmonics(6, 0.40, 0.5), 0.42, 0.08, 0.2, 0.30, 0.02};
        case MutedTrumpet:  // the mute leaves a narrow, nasal band
            return {{{1, 0.25}, {2, 0.45}, {3, 0.9}, {4, 1}, {5, 0.8}, {6, 0.45}, {7, 0.25}, {8, 0.12}},
                    0.29,
                    0.015,
                    0.05,
                    0.12};
        case Trumpet:
        case Brass: return {Harmonics(14, 0.78), 0.35, 0.025, 0.07, 0.06};
        case Trombone: return {Harmonics(12, 0.70), 0.68, 0.03, 0.07, 0.10};
        case Tuba: return {Harmonics(7, 0.50), 0.88, 0.02, 0.06};
        case Bassoon:
            return {{{1, 0.6}, {2, 1}, {3, 0.8}, {4, 0.55}, {5, 0.4}, {6, 0.2}, {7, 0.12}}, 0.36, 0.015, 0.05, 0.05};
        case Ocarina:
        case Whistle: return {{{1, 1}, {2, 0.06}}, 0.76, 0.03, 0.05, 0.25, 0.05};
        default: return {Harmonics(11, 0.62, 0.12), 0.52, 0.02, 0.05, 0.08, 0.01};  // a clarinet
    }
}

struct Drumhead {
    double fromHertz, toHertz, toneDecay, toneLevel;     // the skin, whose pitch falls
    double noiseDecay, noiseLevel, lowHertz, highHertz;  // the band of the rattle
    int strokes = 1;                                     // hands that clap never meet at once
};

Drumhead ChooseDrum(int drum) {
    switch (drum) {
        case Kick: return {130, 48, 0.11, 1, 0.006, 0.3, 800, 4000};
        case SideStick: return {1650, 1600, 0.012, 0.5, 0.010, 0.4, 1200, 5000};
        case Snare: return {210, 170, 0.05, 0.5, 0.07, 0.7, 900, 9000};
        case Clap: return {1000, 1000, 0.001, 0, 0.045, 0.9, 800, 3500, 3};
        case LowTom: return {140, 90, 0.16, 0.9, 0.01, 0.2, 300, 3000};
        case MidTom: return {190, 125, 0.14, 0.9, 0.01, 0.2, 300, 3000};
        case HighTom: return {250, 170, 0.12, 0.9, 0.01, 0.2, 300, 3000};
        case HiHat: return {8000, 8000, 0.001, 0, 0.022, 0.45, 6000, 14000};
        case Ride: return {5200, 5200, 0.10, 0.06, 0.13, 0.28, 5000, 13000};
        case Crash: return {4200, 4200, 0.10, 0.04, 0.45, 0.50, 2500, 13000};
        case Shaker: return {7000, 7000, 0.001, 0, 0.030, 0.35, 4500, 11000};
        case Triangle: return {5100, 5100, 0.35, 0.35, 0.01, 0.05, 6000, 12000};
        case Cowbell: return {830, 830, 0.050, 0.8, 0.004, 0.2, 2000, 8000};
        case Vibraslap: return {2600, 2600, 0.001, 0, 0.030, 0.5, 1800, 6000, 24};
        case Cuica: return {380, 860, 0.090, 0.8, 0.004, 0.1, 800, 3000};
        case Woodblock: return {1180, 1120, 0.030, 0.9, 0.004, 0.3, 1000, 6000};
        case Woodblock + 1: return {840, 800, 0.034, 0.9, 0.004, 0.3, 800, 6000};
        default: return {2300, 2300, 0.12, 0.5, 0.10, 0.1, 2000, 6000};  // whistles
    }
}

// Adds the samples at a place of the song; a loop is a ring.
void Mix(Samples& target, size_t at, const Samples& sound, double gain, bool loop) {
    for (size_t i = 0; i < sound.size(); ++i) {
        const size_t place = loop ? (at + i) % target.size() : at + i;
        if (place < target.size()) target[place] += float(sound[i] * gain);
    }
}

Samples PlayNote(const Instrument& instrument, const Note& note, long length) {
    constexpr int tableSize = 4096;
    static const auto sine = [] {
        std::array<float, tableSize> table{};
        for (int i = 0; i < tableSize; ++i) table[i] = float(std::sin(2 * pi * i / tableSize));
        return table;
    }();

    const double pitch = 440 * std::exp2((note.key - 69) / 12.0);
    const long release = long(instrument.release * SampleRate), attack = long(instrument.attack * SampleRate) + 1;
    Samples sound(size_t(length + release));
    std::vector<float> bend(sound.size(), 1.0f);  // changes the speed of all partials alike
    if (instrument.vibrato > 0 || note.slide)
        for (size_t i = 0; i < bend.size(); ++i) {
            const double seconds = double(i) / SampleRate, swell = std::clamp((seconds - 0.15) / 0.25, 0.0, 1.0);
            const double semitones = instrument.vibrato * swell * std::sin(2 * pi * 5.4 * seconds) +
                                     SlideAt(note, double(i) / double(length));
            bend[i] = float(std::exp2(semitones / 12));
        }
    for (const Partial& partial : instrument.partials) {
        const double step = pitch * partial.ratio / SampleRate * tableSize;
        if (step > tableSize * 0.4) continue;
        const double fall = partial.decay > 0 ? std::exp(-1 / (partial.decay * SampleRate)) : 1;
        double phase = 0, level = partial.level;
        for (size_t i = 0; i < sound.size(); ++i) {
            sound[i] += float(level * sine[size_t(phase) % tableSize]);
            phase += step * bend[i];
            level *= fall;
        }
    }
    std::mt19937 random{uint32_t(note.key)};
    for (size_t i = 0; i < sound.size(); ++i) {
        double envelope = std::min(1.0, double(i) / double(attack));
        if (long(i) > length) envelope *= std::pow(1 - double(long(i) - length) / double(release), 2);
        if (instrument.breath > 0) sound[i] += float(instrument.breath * (random() / 2147483648.0 - 1));
        sound[i] *= float(envelope);
    }
    return sound;
}

// A small room: four echoes that feed themselves, then two that blur them.
Samples AddRoom(const Samples& dry, bool loop, int spread) {
    struct Echo {
        Samples line;
        size_t at = 0;
        float low = 0;
    };
    std::vector<Echo> combs, blurs;
    for (int length : {1557, 1617, 1491, 1422}) combs.push_back({Samples(size_t(length + spread))});
    for (int length : {556, 341}) blurs.push_back({Samples(size_t(length + spread))});
    Samples wet = dry;
    // The first round of a loop fills the room, the second is kept.
    for (int round = loop ? 0 : 1; round < 2; ++round)
        for (size_t i = 0; i < dry.size(); ++i) {
            float sum = 0;
            for (Echo& echo : combs) {
                float& cell = echo.line[echo.at];
                sum += cell;
                echo.low = cell * 0.7f + echo.low * 0.3f;
                cell = dry[i] + echo.low * 0.76f;
                echo.at = (echo.at + 1) % echo.line.size();
            }
            for (Echo& echo : blurs) {
                float& cell = echo.line[echo.at];
                const float before = cell;
                cell = sum + before * 0.5f;
                sum = before - sum * 0.5f;
                echo.at = (echo.at + 1) % echo.line.size();
            }
            if (round == 1) wet[i] = dry[i] + sum * 0.055f;
        }
    return wet;
}

}  // namespace

Samples SynthesiseDrum(int drum) {
    const Drumhead head = ChooseDrum(drum);
    constexpr double strokeGap = 0.011;
    const double longest = std::max(head.toneDecay, head.noiseDecay);
    Samples sound(size_t((longest * 6 + strokeGap * head.strokes) * SampleRate));
    std::mt19937 random{uint32_t(drum)};
    // Two one-pole filters make the band of the noise.
    const double low = 1 - std::exp(-2 * pi * head.highHertz / SampleRate),
                 high = 1 - std::exp(-2 * pi * head.lowHertz / SampleRate);
    double phase = 0, smooth = 0, rumble = 0;
    for (size_t i = 0; i < sound.size(); ++i) {
        const double seconds = double(i) / SampleRate;
        const double tone = std::exp(-seconds / head.toneDecay);
        phase += (head.toHertz + (head.fromHertz - head.toHertz) * tone * tone) / SampleRate;
        smooth += low * (random() / 2147483648.0 - 1 - smooth);
        rumble += high * (smooth - rumble);
        const int stroke = std::min(int(seconds / strokeGap), head.strokes - 1);
        const double rattle =
            std::exp(-(seconds - stroke * strokeGap) / (stroke + 1 < head.strokes ? 0.004 : head.noiseDecay));
        sound[i] = float(head.toneLevel * tone * std::sin(2 * pi * phase) +
                         head.noiseLevel * rattle * (smooth - rumble) * 1.6);
    }
    return sound;
}

std::vector<Samples> Synthesise(const Song& song) {
    const long length = song.FrameAt(song.beats), tail = song.loop ? 0 : SampleRate * 3 / 2;
    std::vector<Samples> sides(2, Samples(size_t(length + tail)));
    for (const Part& part : song.parts) {
        const bool drums = part.program >= DrumKits;
        const Instrument instrument = drums ? Instrument{} : ChooseInstrument(part.program);
        const double place = part.pan / 127.0 * pi / 2, volume = std::pow(part.volume / 127.0, 2);
        std::map<int, Samples> strokes;
        for (const Note& note : part.notes) {
            const long start = song.FrameAt(note.at), end = song.FrameAt(note.at + note.length);
            Samples played;
            if (drums && !strokes.contains(note.key)) strokes[note.key] = SynthesiseDrum(note.key);
            if (!drums) played = PlayNote(instrument, note, end - start);
            const double gain = volume * std::pow(note.velocity / 127.0, 2) * (drums ? 1.25 : instrument.gain * 0.5);
            const Samples& sound = drums ? strokes[note.key] : played;
            Mix(sides[0], size_t(start), sound, gain * std::cos(place), song.loop);
            Mix(sides[1], size_t(start), sound, gain * std::sin(place), song.loop);
        }
    }
    return {AddRoom(sides[0], song.loop, 0), AddRoom(sides[1], song.loop, 23)};
}

}  // namespace tovrik
