#pragma once

#include <map>
#include <string>
#include <vector>

#include "Samples.h"

namespace tovrik {

// Music written as text.
//
// A line of notes: "E5:.5 G5 A5 - C4+E4+G4:1 G4>C5:2"
//   pitch:beats (the length stays until changed), - is a rest, + joins a chord, > slides to another pitch,
//   ' plays the note short, ! plays it loud.
// A drum line has one letter for each half beat: "x..x x.x." (x = hit, X = accent, . = nothing).
struct Note {
    double at, length;  // beats
    int key, velocity;  // as in MIDI: 60 is the middle C
    int slide;          // semitones to the pitch it ends on
};

// Programs are those of General MIDI, from 0; from DrumKits on they are percussion.
inline constexpr int DrumKits = 1000;

// "F#5" -> 78
int ToKey(const std::string& name);

struct Part {
    int program;
    int volume;  // 0 to 127
    int pan;     // 0 left, 64 middle, 127 right
    std::vector<Note> notes;

    // Returns where the line ends.
    double Play(double at, const std::string& line, int velocity = 90, double hold = 0.9);
    void Hit(double at, int drum, const std::string& line, int velocity = 90);
};

struct Song {
    double tempo;  // beats a minute
    double beats;  // length; a loop restarts here
    bool swing;    // the second half of each beat comes late, as in jazz
    bool loop;
    std::vector<Part> parts;

    long FrameAt(double beat) const;
};

// How far a sliding note has moved, in semitones, after this share of its length: it stays for a third, then slides.
double SlideAt(const Note& note, double way);

// The game's own tunes, and short quotes from music whose composers died long ago.
std::map<std::string, Song> WriteSongs();

}  // namespace tovrik
