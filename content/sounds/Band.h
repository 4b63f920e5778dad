#pragma once

#include <string>
#include <vector>

#include "Song.h"

namespace tovrik {

// What a band needs to know to accompany a tune: chords by name, and ways to play them.
struct Chord {
    double at, length;       // beats
    int bass, fifth;         // keys for the low instruments, which take turns
    std::vector<int> upper;  // close position around middle C, so hands hardly move
    bool stop = false;       // everybody hits the first beat and then waits
};

// "C A7 Dm/G7 C. -": a bar each, or two chords with a slash; a dot makes it a stop, - leaves the bar to a soloist.
// CG is C with G in the bass, Bo and F#o are diminished.
std::vector<Chord> ReadChords(double at, const std::string& line);

void OomPah(const std::vector<Chord>& chords, Part& bass, Part& chops);  // low on one and three, high in between
void Walk(const std::vector<Chord>& chords, Part& bass);                 // a note each beat, leading to the next chord
// The upper notes from the lowest to the highest, as a hand sweeps over strings. One letter a half beat, as for drums.
void Strum(const std::vector<Chord>& chords, Part& strings, const std::string& bar, int velocity, int higher = 0);
void Hold(const std::vector<Chord>& chords, Part& part, int velocity);

// A string a bar; an empty one is a rest.
void Lines(Part& part, double at, const std::vector<std::string>& bars, int velocity = 92, double hold = 0.85);

// Nobody plays like a machine: strokes differ a little in strength, and none comes quite on time.
void Loosen(std::vector<Part>& players);

}  // namespace tovrik
