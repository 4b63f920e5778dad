#include "Throat.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace tovrik {

using std::numbers::pi;

static double ValueAt(const Curve& curve, double way) {
    const double place = way * double(curve.size() - 1);
    const size_t i = std::min(curve.size() - 1, size_t(place)), next = std::min(curve.size() - 1, i + 1);
    return curve[i] + (curve[next] - curve[i]) * (place - double(i));
}

Samples Voice(const Throat& throat) {
    std::mt19937 random(throat.seed);
    auto noise = [&] { return random() / 2147483648.0 - 1; };
    const size_t count = size_t(throat.seconds * SampleRate);
    Samples sound(count);
    const Curve* resonances[] = {&throat.low, &throat.middle, &throat.high};
    double state[3][2] = {}, phase = 1, step = 0, strength = 1, before = 0;
    for (size_t i = 0; i < count; ++i) {
        const double way = double(i) / double(count), syllable = way * throat.syllables;
        const double within = syllable - std::floor(syllable);
        if (phase >= 1) {  // a new pulse, each a little different
            phase -= std::floor(phase);
            const double fall = throat.syllables ? 1.12 - 0.24 * within : 1;  // each "ha" drops in pitch
            step = ValueAt(throat.pitch, way) * fall * (1 + throat.unsteadiness * noise()) / SampleRate;
            strength = 1 + throat.unsteadiness * noise();
        }
        phase += step;
        const double open = phase < 0.6 ? std::sin(pi * phase / 0.6) * phase / 0.6 : 0;
        // A laugh begins each syllable with air, before the voice sets in.
        const double air = throat.syllables && within < 0.22 ? 0.5 : throat.breath;
        double source =
            (1 - air) * strength * (open - before) * 12 + air * noise() * (0.3 + 0.7 * (throat.breath == 1 ? 1 : open));
        before = open;
        source *= 1 - throat.roughness * (0.5 + 0.5 * std::sin(2 * pi * 62 * double(i) / SampleRate));
        double sum = 0;
        for (int band = 0; band < 3; ++band) {
            const double hertz = ValueAt(*resonances[band], way),
                         ring = std::exp(-pi * (60 + hertz * 0.09) / SampleRate);
            const double value = source * (1 - ring) +
                                 2 * ring * std::cos(2 * pi * hertz / SampleRate) * state[band][0] -
                                 ring * ring * state[band][1];
            state[band][1] = state[band][0];
            state[band][0] = value;
            sum += value * (1 + band);
        }
        double loudness = ValueAt(throat.loudness, way);
        if (throat.syllables) loudness *= std::pow(std::sin(pi * std::pow(within, 0.6)), 1.3);
        sound[i] = float(sum * loudness);
    }
    return sound;
}

}  // namespace tovrik
