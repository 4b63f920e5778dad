#include "Band.h"
#include "Instruments.h"
#include "Loops.h"

namespace tovrik {

// The menu's joke in the dark: something small calls, something large answers half a tone too low. Then the famous
// pieces for such nights (Bach, Chopin) are tried, and the skeletons find that one can dance to them.
Song WriteHalloweenMusic() {
    constexpr double Cellar = 0, Concert = 32, Ghost = 64, Dance = 96, End = 128, Bar = 4;

    Part celesta{Celesta, 127, 38, {}}, bones{Xylophone, 127, 24, {}}, bassoon{Bassoon, 106, 94, {}};
    Part ghost{SynthVoice, 112, 64, {}}, organ{Organ, 102, 56, {}}, trombone{Trombone, 92, 98, {}};
    Part clarinet{Clarinet, 104, 36, {}}, bass{Bass, 112, 62, {}}, tuba{Tuba, 84, 66, {}};
    Part piano{HonkyTonk, 118, 100, {}}, plucked{Pizzicato, 127, 22, {}}, strings{Strings, 100, 44, {}},
        bells{Bells, 116, 64, {}};
    Part drums{DrumKits + 40, 100, 64, {}};  // the brush kit

    const std::vector<std::string> call = {"G5:.5 Eb5' G5:1 C6!:.5 Ab5:1", "",
                                           "G5:.5 F5' G5:1 B5!:.5 Ab5:1",  "",
                                           "Ab5:.5 F5' Ab5:1 C6!:.5 F6:1", "Eb6:.5 C6' G5:1 Eb5:.5 G5:1",
                                           "F#5:.5 A5' C6:1 B5!:.5 D6:1",  "C6!:.5"};
    const std::vector<std::string> answer = {"", "F#3:.5 D3' F#3:1 C4!:.5 A3:1",
                                             "", "G3:.5 Eb3' G3:1 B3>C4!:.75 G3:1",
                                             "", "-:3 Eb3:.5 G3",
                                             "", "-:2 B2>C3!:1.5"};
    Lines(celesta, Cellar, call, 104);
    Lines(clarinet, Cellar, call, 74);
    Lines(bassoon, Cellar, answer, 108);
    Lines(bones, Cellar, {"", "", "", "-:3 Eb6:.5 C6", "", "", "", "-:1 G6:.5 Eb6"}, 92);
    Lines(ghost, Cellar + 7 * Bar, {"-:2 G4>G5:1.9"}, 84, 1);

    // The organ begins grandly. The bassoon slips: each step is too small, so it arrives nowhere.
    Lines(organ, Concert, {"G5+G4:.17 F5+F4 G5+G4:1.66 F5+F4:.5 Eb5+Eb4 D5+D4 C5+C4", "B4+B3:1 C5+C4:1.5"}, 112, 0.96);
    Lines(bassoon, Concert + 2 * Bar, {"G3:.17 F#3 G3:1.66 F3:.5 E3 Eb3 D3", "C#3:1 C3>F#2!:1.5"}, 112, 0.96);
    Lines(bones, Concert, {"", "-:3 C6:.5 C6", "", "-:3 F#6:.5 C6"}, 96);
    // A procession, until the skeletons join in, in major and twice as fast.
    Lines(trombone, Concert + 4 * Bar, {"C3:1 C3:.75 C3:.25 C3:1 Eb3:.75 D3:.25", "D3:.75 C3:.25 C3:.75 B2:.25 C3:1.8"},
          108);
    Lines(bones, Concert + 6 * Bar, {"C6:.5 C6 C6 C6 E6 D6 D6 C6", "C6:.5 B5 C6:1 G6!:.5 C7!:.5"}, 104);
    Lines(clarinet, Concert + 6 * Bar, {"C5:.5 C5 C5 C5 E5 D5 D5 C5", "C5:.5 B4 C5:1 G5!:.5 C6!:.5"}, 92);

    // A ghost sings, and slides because it has no feet.
    Lines(ghost, Ghost,
          {"C5:2 Eb5>C5:2", "Ab4:2 C5>F5:2", "D5:2.5 F5>D5:1.5", "C5:2 G4>Eb5:2", "C5:2 Eb5>Ab5:2", "F5:2 Ab5>F5:2",
           "F#5:2 A5>F#5:2", "G5:.5 -:1 G5>G4:2.4"},
          108, 0.98);
    Lines(bones, Ghost,
          {"-:2.5 C6!:.5 Ab5:1", "", "-:2.5 B5!:.5 G5:1", "", "-:2.5 C6!:.5 Ab5:1", "", "-:2.5 C6!:.5 A5:1", ""}, 96);
    Lines(bassoon, Ghost,
          {"", "-:2.5 B3>C4!:.6 Ab3:.9", "", "-:2.5 B3>C4!:.6 G3:.9", "", "-:2.5 B3>C4!:.6 Ab3:.9", "", ""}, 104);

    // All of them together.
    Lines(celesta, Dance, call, 108);
    Lines(clarinet, Dance, call, 96);
    Lines(bones, Dance,
          {"G6:.5 Eb6' G6:1 C7:.5 Ab6:1", "-:3 F#6:.5 A6", "G6:.5 F6' G6:1 B6:.5 Ab6:1", "-:3 Eb6:.5 G6",
           "Ab6:.5 F6 Ab6 C7 F7 C7 Ab6 F6", "Eb6:.5 C6 Eb6 G6 C7 G6 Eb6 C6", "F#6:.5 A6' C7:1 B6:.5 D7:1", "C7:.5"},
          94);
    Lines(bassoon, Dance, answer, 110);
    Lines(trombone, Dance, answer, 92);

    const auto cellar = ReadChords(Cellar, "Cm D7 G7 Cm Fm Cm D7/G7 Cm.");
    const auto skeletons = ReadChords(Concert + 6 * Bar, "C/G7 C.");
    const auto haunted = ReadChords(Ghost, "Ab Fm G7 Cm Ab Fm D7 G7.");
    const auto dance = ReadChords(Dance, "Cm D7 G7 Cm Fm Cm D7/G7 Cm.");
    OomPah(cellar, bass, plucked);
    Strum(cellar, piano, "..x...x.", 70, 12);
    strings.Play(Concert + 4 * Bar, "G3+C4:7.8", 84);
    OomPah(skeletons, bass, piano);
    Strum(skeletons, plucked, "x.x.x.x.", 78, 12);
    Walk(haunted, bass);
    Hold(haunted, organ, 58);
    Strum(haunted, plucked, "..x...x.", 92, 12);
    Walk(dance, bass);
    Strum(dance, plucked, "..X..xX.", 104);
    Strum(dance, piano, "..X..xX.", 62, 12);
    Strum(dance, organ, "..x....x", 82, 12);
    for (double at : {Cellar, Concert + 4 * Bar, Ghost, Dance}) bells.Play(at, "C4:3", 88);
    // Bass and shaker fill the rests after the last chords, which sound like a dropout in the middle of a round.
    bass.Play(Concert + 7 * Bar + 3, "Eb2:.5 G2", 104), bass.Play(Dance + 7 * Bar + 1, "G2:.5 B2", 104);
    tuba.Play(Concert, "C2:1.9", 104), tuba.Play(Concert + 5, "C2:1.4", 104);

    for (double at = 0; at < End; at += Bar) {
        const int bar = int(at / Bar) % 8;
        const bool plays = at >= Concert && at < Ghost;
        if (plays && bar < 4) continue;
        if (plays && bar < 6) {
            drums.Hit(at, LowTom, "x...x...", 96);
            continue;
        }
        if (bar == 7) {
            drums.Hit(at, Kick, "X", 76);
            if (plays || at >= Dance) drums.Hit(at, Shaker, plays ? "...xx.XX" : "..xX....", 84);
            drums.Hit(at, at >= Dance ? Vibraslap : Woodblock, at >= Dance ? "....x..." : "..xx....", 88);
            continue;
        }
        drums.Hit(at, Kick, at >= Dance ? "x..xx..x" : "x...x...", 72);
        drums.Hit(at, at >= Dance ? Snare : SideStick, "..x...x.", 78);
        drums.Hit(at, Shaker, "x.xxx.xx", 66);
        if (bar % 2) drums.Hit(at, Woodblock, "......x.", 84), drums.Hit(at, Woodblock + 1, ".......x", 84);
        if (at >= Ghost && at < Dance) drums.Hit(at, Triangle, "x.......", 60);
        if (bar == 0 && at >= Dance) drums.Hit(at, Crash, "x", 80);
    }
    std::vector<Part> players = {celesta, bones, bassoon, ghost,   organ,   trombone, clarinet,
                                 piano,   bass,  tuba,    plucked, strings, bells,    drums};
    Loosen(players);
    return {118, End, true, true, players};
}

}  // namespace tovrik
