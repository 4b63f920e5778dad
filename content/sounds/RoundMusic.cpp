#include "Band.h"
#include "Instruments.h"
#include "Loops.h"

namespace tovrik {

// While people imitate. Voices live between 250 and 3400 Hz, so the bass stays below and shaker, triangle and
// glockenspiel above. Only a soft marimba hums the menu's tune in between: a phone has no bass to play.
Song WriteRoundMusic() {
    constexpr double End = 96, Bar = 4;
    Part bass{Bass, 82, 64, {}}, marimba{Marimba, 100, 38, {}}, drops{Glockenspiel, 110, 96, {}};
    Part drums{DrumKits + 40, 118, 64, {}};  // the brush kit

    Lines(bass, 0,
          {"C3:1.5 C3:.5 G2:1 E2:.5 G2", "A2:1.5 A2:.5 E2:1 G2:.5 G#2", "F2:1.5 F2:.5 C3:1 A2:.5 F2",
           "G2:1.5 G2:.5 D3:1 B2", "C3:1.5 C3:.5 G2:1 E2:.5 G2", "A2:1.5 A2:.5 E2:1 G2:.5 A2", "D3:1.5 D3:.5 A2:1 F2",
           "G2:1 D3:.5 G2 A2:1 B2"},
          104, 0.8);
    Lines(bass, 32,
          {"F2:1.5 F2:.5 C3:1 A2:.5 F2", "G2:1.5 G2:.5 D3:1 B2", "E2:1.5 E2:.5 B2:1 G2:.5 E2",
           "A2:1.5 A2:.5 E2:1 C3:.5 A2", "D3:1.5 D3:.5 A2:1 F2", "G2:1.5 G2:.5 D3:1 B2:.5 G2", "C3:1.5 C3:.5 G2:1 E2",
           "C3:.5 G2 A2 A#2 B2:1 -"},
          104, 0.8);
    Lines(bass, 64,
          {"C3:1 E2 G2 A2", "A2:1 C3 E2 G2", "F2:1 A2 C3 F2", "G2:1 B2 D3 G2", "E2:1 G2 B2 E2", "A2:1 C3 E2 A2",
           "D3:1 A2 F2 D2", "G2:1 D3:.5 B2 G2:.5 A2 B2 B2"},
          104, 0.8);

    Lines(marimba, 0,
          {"G4:.5 E4' G4:1 C5:.5 A4:1", "", "A4:.5 F4' A4:1 C5:.5 A4:1", "", "G4:.5 E4' G4:1 C5:.5 A4:1", "",
           "-:2 D5:.5 A4 F4:1"},
          94);
    Lines(marimba, 32,
          {"A4:1 C5 -:2", "B4:1 D5 -:2", "G4:1 B4 -:2", "A4:1 C5 -:2", "F4:1 A4 -:2", "B4:1 F4 -:2", "E4:1 G4"}, 94);
    Lines(marimba, 64,
          {"G4:.5 E4' G4:1 C5:.5 A4:1", "-:2 C5:.5 A4:1", "A4:.5 F4' A4:1 C5:.5 A4:1", "-:2 D5:.5 B4:1",
           "G4:.5 E4' G4:1 B4:.5 G4:1", "-:2 C5:.5 A4:1", "F4:.5 A4' D5:1"},
          94);

    Lines(drops, 0, {"", "-:2.5 C8:.5 A7", "", "-:2.5 D8:.5 B7", "", "-:2.5 C8:.5 A7", "", "-:3 G7:.5 B7"}, 92);
    Lines(drops, 32,
          {"-:2.5 C8:.5 A7", "", "-:2.5 B7:.5 G7", "", "-:2.5 D8:.5 A7", "", "-:2.5 C8:.5 G7", "G7:.5 A7 B7 C8"}, 92);
    Lines(drops, 64,
          {"", "-:3.5 C8:.5", "", "-:3.5 B7:.5", "", "-:3.5 A7:.5", "-:2.5 A7:.5 D8", "G7:.5 -:2.5 B7:.5 D8"}, 92);

    for (double at = 0; at < End; at += Bar) {
        const int bar = int(at / Bar);
        drums.Hit(at, Kick, bar % 8 == 7 ? "x......x" : bar % 4 == 3 ? "x...x..x" : "x...x...", 48);
        drums.Hit(at, Shaker, bar % 8 == 7 ? "X.xXX.XX" : "x.Xxx.Xx", 58);
        if (bar >= 8) drums.Hit(at, HiHat, "..x...x.", 92);
        if (bar % 4 == 3) drums.Hit(at, Triangle, "......x.", 80);
    }
    std::vector<Part> players = {bass, marimba, drops, drums};
    Loosen(players);
    return {124, End, true, true, players};
}

}  // namespace tovrik
