#include "Song.h"

#include <algorithm>
#include <cmath>
#include <sstream>

namespace tovrik {

int ToKey(const std::string& name) {
    const std::string letters = "C D EF G A B";
    size_t i = 1;
    int value = int(letters.find(name[0]));
    for (; i < name.size() && (name[i] == '#' || name[i] == 'b'); ++i) value += name[i] == '#' ? 1 : -1;
    return value + 12 * (std::stoi(name.substr(i)) + 1);
}

double Part::Play(double at, const std::string& line, int velocity, double hold) {
    std::istringstream words(line);
    double length = 1;
    for (std::string word; words >> word;) {
        if (const size_t colon = word.find(':'); colon != word.npos) {
            length = std::stod(word.substr(colon + 1));
            word.resize(colon);
        }
        double held = length * hold;
        int loudness = velocity;
        for (; word.back() == '\'' || word.back() == '!'; word.pop_back())
            if (word.back() == '!')
                loudness = std::min(127, velocity + 16);
            else
                held = std::min(held, 0.35);
        int slide = 0;
        if (const size_t arrow = word.find('>'); arrow != word.npos) {
            slide = ToKey(word.substr(arrow + 1)) - ToKey(word.substr(0, arrow));
            word.resize(arrow);
        }
        std::istringstream chord(word);
        for (std::string name; word != "-" && std::getline(chord, name, '+');)
            notes.push_back({at, held, ToKey(name), loudness, slide});
        at += length;
    }
    return at;
}

void Part::Hit(double at, int drum, const std::string& line, int velocity) {
    for (char c : line) {
        if (c == ' ') continue;
        if (c != '.') notes.push_back({at, 0.4, drum, std::min(127, velocity + (c == 'X' ? 25 : 0)), 0});
        at += 0.5;
    }
}

long Song::FrameAt(double beat) const {
    const double whole = std::floor(beat + 1e-6), part = std::max(0.0, beat - whole);
    if (swing) beat = whole + (part < 0.5 ? part * 4 / 3 : 2.0 / 3 + (part - 0.5) * 2 / 3);
    return std::lround(beat * 60.0 / tempo * SampleRate);
}

double SlideAt(const Note& note, double way) { return note.slide * std::clamp((way - 0.33) / 0.5, 0.0, 1.0); }

}  // namespace tovrik
