#include "Band.h"

#include <algorithm>
#include <cmath>
#include <random>
#include <sstream>

namespace tovrik {

namespace {

constexpr double BeatsInBar = 4;

struct Voicing {
    const char *bass, *fifth, *upper;
};

const std::map<std::string, Voicing> Voicings = {
    {"C", {"C3", "G2", "G3+C4+E4"}},      {"C7", {"C3", "G2", "G3+Bb3+E4"}},   {"CG", {"G2", "C3", "G3+C4+E4"}},
    {"Cm", {"C3", "G2", "G3+C4+Eb4"}},    {"D7", {"D3", "A2", "A3+C4+F#4"}},   {"Dm", {"D3", "A2", "A3+D4+F4"}},
    {"Em", {"E3", "B2", "G3+B3+E4"}},     {"E7", {"E3", "B2", "G#3+B3+D4"}},   {"F", {"F2", "C3", "A3+C4+F4"}},
    {"Fm", {"F2", "C3", "Ab3+C4+F4"}},    {"F#o", {"F#2", "C3", "A3+C4+Eb4"}}, {"G7", {"G2", "D3", "F3+B3+D4"}},
    {"Ab", {"Ab2", "Eb3", "Ab3+C4+Eb4"}}, {"A7", {"A2", "E3", "G3+C#4+E4"}},   {"Am", {"A2", "E3", "A3+C4+E4"}},
    {"Bo", {"B2", "F2", "Ab3+B3+D4"}},
};

void Add(Part& part, double at, double length, int key, int velocity) {
    part.notes.push_back({at, length, key, velocity, 0});
}

}  // namespace

std::vector<Chord> ReadChords(double at, const std::string& line) {
    std::vector<Chord> chords;
    std::istringstream bars(line);
    for (std::string bar; bars >> bar; at += BeatsInBar) {
        if (bar == "-") continue;
        const bool stop = bar.back() == '.';
        if (stop) bar.pop_back();
        std::vector<std::string> names = {bar};
        if (const size_t slash = bar.find('/'); slash != bar.npos)
            names = {bar.substr(0, slash), bar.substr(slash + 1)};
        const double length = BeatsInBar / double(names.size());
        for (size_t i = 0; i < names.size(); ++i) {
            const Voicing& voicing = Voicings.at(names[i]);
            Chord chord{at + double(i) * length, length, ToKey(voicing.bass), ToKey(voicing.fifth), {}, stop};
            std::istringstream upper(voicing.upper);
            for (std::string note; std::getline(upper, note, '+');) chord.upper.push_back(ToKey(note));
            chords.push_back(chord);
        }
    }
    return chords;
}

void OomPah(const std::vector<Chord>& chords, Part& bass, Part& chops) {
    for (const Chord& chord : chords) {
        if (chord.stop) {
            Add(bass, chord.at, 0.5, chord.bass, 104);
            for (int key : chord.upper) Add(chops, chord.at, 0.4, key, 96);
            continue;
        }
        for (double beat = 0; beat < chord.length; beat += 2) {
            const bool second = std::fmod(chord.at + beat, BeatsInBar) >= 2;
            Add(bass, chord.at + beat, 0.75, beat > 0 ? chord.fifth : chord.bass, second ? 86 : 96);
            for (int key : chord.upper) {
                Add(chops, chord.at + beat + 1, 0.3, key, second ? 84 : 78);
                if (second) Add(chops, chord.at + beat + 1.5, 0.25, key, 60);
            }
        }
    }
}

void Walk(const std::vector<Chord>& chords, Part& bass) {
    for (size_t i = 0; i < chords.size(); ++i) {
        const Chord& chord = chords[i];
        if (chord.stop) {
            Add(bass, chord.at, 0.5, chord.bass, 104);
            continue;
        }
        // The last step is a semitone below the next chord's bass.
        const int next = chords[(i + 1) % chords.size()].bass;
        std::vector<int> steps = {chord.bass, next - 1};
        if (chord.length > 2) {
            const auto third = std::ranges::find_if(chord.upper, [&](int key) {
                const int above = (key - chord.bass) % 12;
                return above == 3 || above == 4;
            });
            const int middle = third == chord.upper.end() ? chord.upper[1] : *third;
            steps = {chord.bass, middle - 12, chord.fifth, next - 1};
        }
        for (size_t beat = 0; beat < steps.size(); ++beat)
            Add(bass, chord.at + double(beat), 0.45 + 0.35 * double(beat + 1 < steps.size()), steps[beat],
                beat % 2 ? 86 : 96);
    }
}

void Strum(const std::vector<Chord>& chords, Part& strings, const std::string& bar, int velocity, int higher) {
    constexpr double sweep = 0.025;
    for (const Chord& chord : chords) {
        double beat = std::fmod(chord.at, BeatsInBar);
        for (double at = chord.at; at < chord.at + chord.length; at += 0.5, beat += 0.5) {
            const char stroke = bar[size_t(beat * 2) % bar.size()];
            if (stroke == '.' || (chord.stop && at > chord.at)) continue;
            double late = 0;
            for (int key : chord.upper) {
                Add(strings, at + late, 0.35, key + higher, velocity + (stroke == 'X' ? 18 : 0));
                late += sweep;
            }
        }
    }
}

void Hold(const std::vector<Chord>& chords, Part& part, int velocity) {
    for (const Chord& chord : chords)
        for (int key : chord.upper) Add(part, chord.at, chord.stop ? 0.5 : chord.length * 0.96, key, velocity);
}

void Lines(Part& part, double at, const std::vector<std::string>& bars, int velocity, double hold) {
    for (const std::string& bar : bars) {
        part.Play(at, bar, velocity, hold);
        at += BeatsInBar;
    }
}

void Loosen(std::vector<Part>& players) {
    constexpr double latest = 0.02;  // beats
    std::mt19937 random{3};
    for (Part& player : players)
        for (Note& note : player.notes) {
            const double late = latest * (random() / 4294967296.0);
            note.at += late;
            note.length -= late;
            note.velocity = std::clamp(note.velocity + int(random() % 11) - 5, 1, 127);
        }
}

}  // namespace tovrik
