// Looks for wrong notes in the loops: two pitches a semitone apart (in any octave) sounding together for long.
#include <algorithm>
#include <cmath>
#include <iostream>

#include "Instruments.h"
#include "Song.h"

int main() {
    using namespace tovrik;
    int clashes = 0;
    for (const auto& [name, song] : WriteSongs()) {
        if (!song.loop) continue;
        std::vector<std::pair<int, Note>> notes;
        for (size_t p = 0; p < song.parts.size(); ++p)
            for (const Note& n : song.parts[p].notes) {
                if (song.parts[p].program == Applause) break;  // no notes, and it rings into the start
                if (n.at + n.length > song.beats + 1e-6)
                    std::cout << name << ": part " << p << " runs over the end\n", ++clashes;
                if (song.parts[p].program < DrumKits) notes.emplace_back(int(p), n);
            }
        size_t close = 0;
        for (size_t i = 0; i < notes.size(); ++i)
            for (size_t k = 0; k < i; ++k) {
                const Note &a = notes[i].second, &b = notes[k].second;
                const double both = std::min(a.at + a.length, b.at + b.length) - std::max(a.at, b.at);
                const int apart = std::abs(a.key + a.slide - b.key - b.slide) % 12;  // where they slide to
                if (both < 0.05 || (apart != 1 && apart != 11)) continue;
                ++close;
                if (both < 0.5) continue;  // a passing note
                std::cout << name << ": bar " << 1 + int(std::max(a.at, b.at)) / 4 << " beat "
                          << 1 + std::fmod(std::max(a.at, b.at), 4) << ", parts " << notes[k].first << " and "
                          << notes[i].first << ", keys " << b.key << " and " << a.key << "\n";
                ++clashes;
            }
        std::cout << name << ": " << notes.size() << " notes, " << close << " short semitones, "
                  << song.beats * 60 / song.tempo << " s\n";
    }
    return clashes > 0;
}
