#pragma once

#include <cstdint>

namespace tovrik {

// The instruments that our music uses, numbered as in General MIDI.
enum Program : uint8_t {
    Piano = 0,
    HonkyTonk = 3,
    Celesta = 8,
    Glockenspiel = 9,
    Marimba = 12,
    Xylophone = 13,
    Bells = 14,
    Organ = 19,
    Guitar = 24,
    Bass = 32,
    Pizzicato = 45,
    Strings = 48,
    Oohs = 53,
    SynthVoice = 54,
    Trumpet = 56,
    Trombone = 57,
    Tuba = 58,
    MutedTrumpet = 59,
    Brass = 61,
    Bassoon = 70,
    Clarinet = 71,
    Whistle = 78,
    Ocarina = 79,
    Banjo = 105,
    Telephone = 124,
    Applause = 126
};

enum Drum : uint8_t {
    Kick = 36,
    SideStick = 37,
    Snare = 38,
    Clap = 39,
    LowTom = 45,
    HiHat = 42,
    MidTom = 47,
    HighTom = 50,
    Crash = 49,
    Ride = 51,
    Cowbell = 56,
    Vibraslap = 58,
    Shaker = 70,
    Woodblock = 76,
    Cuica = 79,
    Triangle = 81
};

}  // namespace tovrik
