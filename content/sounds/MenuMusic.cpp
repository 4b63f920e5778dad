#include "Band.h"
#include "Instruments.h"
#include "Loops.h"

namespace tovrik {

// Somebody whistles a phrase, somebody else imitates it, and one note is wrong. That is the game.
// The band is polite: it takes the wrong note for a new chord. C becomes C sharp and so A7, A becomes A flat and so a
// diminished chord. Only in the last round does everybody get it right.
Song WriteMenuMusic() {
    constexpr double Opening = 0, Trombones = 32, Singalong = 64, Solos = 96, Tiptoe = 128, Everybody = 160, End = 192;
    constexpr double Bar = 4;

    Part ocarina{Ocarina, 84, 40, {}}, clarinet{Clarinet, 108, 34, {}}, bones{Xylophone, 127, 26, {}};
    Part marimba{Marimba, 94, 44, {}}, trumpet{MutedTrumpet, 127, 94, {}};
    Part trombone{Trombone, 88, 98, {}}, bassoon{Bassoon, 112, 92, {}};
    Part choir{Oohs, 122, 64, {}}, brass{Brass, 100, 76, {}}, piano{HonkyTonk, 124, 84, {}};
    Part bass{Tuba, 92, 62, {}}, plucked{Pizzicato, 120, 60, {}}, banjo{Banjo, 82, 104, {}}, guitar{Guitar, 98, 20, {}};
    Part drums{DrumKits + 32, 104, 64, {}};  // the jazz kit

    // The hook, and what a muted trumpet makes of it.
    const std::vector<std::string> first = {"G5:.5 E5' G5:1 C6!:.5 A5:1", "",
                                            "A5:.5 F5' A5:1 D6!:.5 B5:1", "",
                                            "G5:.5 E5' G5:1 C6!:.5 A5:1", "-:.5 A5 C6 A5 Eb6!:1 C6",
                                            "E6:1.5 C6:.5 E6 C#6 A5 G5",  "-:3 D5:.5 F5"};
    Lines(ocarina, Opening, first, 98);
    Lines(marimba, Opening, first, 92);
    Lines(trumpet, Opening,
          {"", "G4:.5 E4' G4:1 C#5!:.5 A4:1", "", "Ab4:.5 F4' Ab4:1 D5!:.5 B4:1", "", "", "",
           "D5:1.5 A4:.5 D5 B4 G4' F4'"},
          104);

    // Again, with bones on top; the trombone slides to where it thinks the note is.
    const std::vector<std::string> tune = {"G5:.5 E5' G5:1 C6!:.5 A5:1",   "",
                                           "A5:.5 F5' A5:1 D6!:.5 B5:1",   "",
                                           "G5:.5 E5' G5:1 C6!:.5 A5:1",   "-:.5 A5 C6 A5 Eb6!:1 C6",
                                           "G5:.5 C6 E6:1 D6!:.5 B5 D6:1", "C6!:.5"};
    Lines(ocarina, Trombones, tune, 96);
    Lines(clarinet, Trombones, tune, 84);
    Lines(bones, Trombones,
          {"G6:.5 E6' G6:1 C7:.5 A6:1", "-:3 E6:.5 G6", "A6:.5 F6' A6:1 D7:.5 B6:1", "-:3 F6:.5 Ab6",
           "G6:.5 E6' G6:1 C7:.5 A6:1", "-:.5 F6 A6 F6 C7:1 A6", "E6:.5 G6 C7:1 B6:.5 G6 B6:1", "E6:.5"},
          92);
    Lines(trombone, Trombones,
          {"", "G3:.5 E3' G3:1 C4>C#4!:.75 A3:1", "", "Ab3:.5 F3' Ab3:1 D4!:.5 B3>F3:1.4", "", "", "",
           "-:1.5 G3:.5 C#4>C4!:1.5"},
          100);

    // The choir sings along. The hook's last two notes fly to and fro, and each time one of them comes back lower.
    Lines(choir, Singalong,
          {"A4:1.5 C5:.5 F5:2", "Ab4:1.5 C5:.5 F5:2", "G4:1.5 C5:.5 E5:2", "G4:1.5 C#5:.5 E5:2", "F#4:1.5 A4:.5 D5:2",
           "E5:1 D5:.5 C5 A4:2", "B4:1.5 D5:.5 F5:2", "G5:.5"},
          100, 0.95);
    Lines(ocarina, Singalong,
          {"-:2.5 C6!:.5 A5:1", "", "-:2.5 E6!:.5 C6:1", "", "-:2.5 D6!:.5 A5:1", "", "-:2.5 B5!:.5 G5:1",
           "-:1 G5>G6!:1.6"},
          96);
    Lines(trumpet, Singalong, {"", "-:2.5 C5!:.5 Ab4:1", "", "-:2.5 E5!:.5 C#5:1", "", "-:2.5 F#5!:.5 D5:1"}, 94);

    // The band stops whenever the bassoon has its turn.
    Lines(bones, Solos,
          {"G5:.5 E5' G5:1 C6!:.5 A5:1", "", "A5:.5 F5' A5:1 D6!:.5 B5:1", "", "G5:.5 E5 G5 C6 A5 G5 E5 G5",
           "A5:.5 F5 A5 C6 Eb6 C6 A5 C6", "E6:1.5 C6:.5 E6 C#6 A5 G5"},
          104);
    Lines(clarinet, Solos,
          {"E5:.5 C5' E5:1 G5:.5 E5:1", "", "F5:.5 D5' F5:1 A5:.5 F5:1", "", "E5:2 G5:2", "F5:2 A5:2", "G5:2 E5:2"},
          84);
    Lines(bassoon, Solos,
          {"", "G3:.5 E3' G3:1 C#4!:.5 A3:1", "", "Ab3:.5 F3' Ab3:1 D4!:.5 B3:1", "", "", "",
           "D4:1.5 A3:.5 D4 B3 G3' F3'"},
          108);

    // On tiptoe, in minor: perhaps nobody hears the practising.
    Lines(clarinet, Tiptoe,
          {"E4:.5 C4' E4:1 A4:.5 F4 E4:1", "", "A4:.5 E4' A4:1 C5:.5 B4 A4:1", "", "F4:.5 D4' F4:1 A4:.5 D5:1",
           "E5:.5 C5' A4:1", "A4:.5 F#4' A4:1 C5:.5 D5:1", "G4:.5 A4 B4 C5 D5 E5 F5 F#5"},
          92);
    Lines(bassoon, Tiptoe,
          {"", "E3:.5 B2' E3:1 G#3:.5 F3 E3:1", "", "A3:.5 E3' A3:1 C#4!:.5 Bb3 A3:1", "", "-:2 E3:.5 C3' A2:1", "",
           "G2:.5 A2 B2 C3 D3 E3 F3 F#3"},
          100);
    Lines(bones, Tiptoe, {"", "-:3.5 E6:.5", "", "-:3 E6:.5 C#6", "", "-:3 A5:.5 E5", "", "-:2 D6:.5 E6 F6 F#6"}, 88);

    // Everybody, and every note is right. Almost.
    Lines(ocarina, Everybody, tune, 102);
    Lines(clarinet, Everybody, tune, 94);
    const std::vector<std::string> right = {"", "G4:.5 E4' G4:1 C5!:.5 A4:1", "", "A4:.5 F4' A4:1 D5!:.5 B4:1"};
    Lines(trumpet, Everybody, right, 100);
    Lines(choir, Everybody, right, 104);
    Lines(bones, Everybody,
          {"G6:.5 E6' G6:1 C7:.5 A6:1", "G6:.5 E6' G6:1 C7:.5 A6:1", "A6:.5 F6' A6:1 D7:.5 B6:1",
           "A6:.5 F6' A6:1 D7:.5 B6:1", "G6:.5 E6 G6 C7 A6 G6 E6 G6", "A6:.5 F6 A6 C7 Eb7 C7 A6 C7",
           "E6:.5 G6 C7:1 B6:.5 G6 B6:1", "C7:.5"},
          90);
    Lines(choir, Everybody + 4 * Bar, {"E4:2 G4:2", "A4:2 C5:2", "C5:2 B4:2", "C5:.5"}, 96, 0.95);
    Lines(trumpet, Everybody + 7 * Bar, {"-:1.5 G4:.5 C#5>C5!:1.5"}, 104);

    const auto opening = ReadChords(Opening, "C A7 Dm Bo C/C7 F/F#o C/A7 D7/G7");
    const auto trombones = ReadChords(Trombones, "C A7 Dm Bo C/C7 F/F#o CG/G7 C.");
    const auto singalong = ReadChords(Singalong, "F Fm C A7 D7 D7 G7 G7.");
    const auto solos = ReadChords(Solos, "C A7. Dm Bo. C/C7 F/F#o C/A7 D7.");
    const auto tiptoe = ReadChords(Tiptoe, "Am E7 Am A7 Dm Am D7 G7.");
    const auto everybody = ReadChords(Everybody, "C Am Dm G7 C/C7 F/F#o CG/G7 C.");
    for (const auto* part : {&opening, &trombones, &singalong, &solos}) OomPah(*part, bass, banjo);
    Strum(trombones, guitar, "..x..xx.", 78, 12);
    Strum(singalong, guitar, "x.xxx.xx", 74, 12);
    Hold(singalong, piano, 62);
    Walk(tiptoe, plucked);
    Strum(tiptoe, guitar, "..x...x.", 66, 12);
    Walk(everybody, bass);
    Strum(everybody, banjo, "..X..xX.", 76);
    Strum(everybody, guitar, "x.xxx.xx", 80, 12);
    Strum(everybody, brass, "..x....x", 84, 12);

    for (double at = 0; at < End; at += Bar) {
        const int bar = int(at / Bar) % 8;
        const bool tiptoes = at >= Tiptoe && at < Everybody, all = at >= Everybody,
                   sings = at >= Singalong && at < Solos;
        const bool alone = at >= Solos && at < Tiptoe && (bar == 1 || bar == 3 || bar == 7);
        const bool stops = bar == 7 && at >= Trombones;
        if (stops || alone) {
            drums.Hit(at, Kick, "X", 68);
            drums.Hit(at, Snare, "x", 76);
            if (alone) drums.Hit(at, Woodblock, "....x..x", 84);
            continue;
        }
        if (tiptoes) {
            drums.Hit(at, SideStick, "..x...x.", 60);
            drums.Hit(at, Shaker, "x.xxx.xx", 58);
            if (bar % 2) drums.Hit(at, Woodblock, "......x.", 78), drums.Hit(at, Woodblock + 1, ".......x", 78);
            continue;
        }
        drums.Hit(at, Kick, all ? "x..xx..x" : "x...x...", 68);
        drums.Hit(at, Snare, bar == 7 ? "..x.xxxX" : "..x...x.", 70);
        drums.Hit(at, sings ? Ride : HiHat, "x.xxx.xx", 60);
        if (all || sings) drums.Hit(at, Clap, "..x...x.", 80);
        if (bar % 2 && !all) drums.Hit(at, Woodblock, "......xx", 70);
        if (bar == 0 && at > 0) drums.Hit(at, Crash, "x", 76);
    }
    // Small comments from the back row.
    drums.Hit(Opening + 7 * Bar, Cowbell, "......x.", 76);
    drums.Hit(Trombones + 7 * Bar, Vibraslap, "......x.", 84);
    drums.Hit(Singalong + 7 * Bar, Woodblock, "......Xx", 90);
    drums.Hit(Tiptoe + 7 * Bar, Snare, "....xxxX", 74);
    drums.Hit(Everybody + 7 * Bar, Cuica, ".....xx.", 84);
    std::vector<Part> players = {ocarina, clarinet, bones, marimba, trumpet, trombone, bassoon, choir,
                                 brass,   piano,    bass,  plucked, banjo,   guitar,   drums};
    Loosen(players);
    return {132, End, true, true, players};
}

}  // namespace tovrik
