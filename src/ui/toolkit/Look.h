// The look of the game: colours, sizes and times. Whoever builds a screen or a panel takes them from here.
#pragma once
#include "engine/interface/Geometry.h"

namespace tovrik::Look {

// ---- On the stage: screens ----
// There is no black: outlines and dark letters are the ink that also surrounds characters and pictures.
inline constexpr Colour Ink = Rgb(0x2A1030), Paper = Rgb(0xFFF6E8), Dust = Rgb(0xB9A8C4);  // Dust: can't be pressed
inline constexpr Colour Flash = Rgb(0xFFE06B), Groove = Rgb(0x4A2A58);  // shouts and one's own name; what is hollow
// Toys: what is pressed, won or worn. In this order also the players' colours.
inline constexpr Colour Cherry = Rgb(0xE8453C), Sun = Rgb(0xF2B233), Lime = Rgb(0x5BC236), Sky = Rgb(0x3D9BE9),
                        Candy = Rgb(0xEE5FA7), Grape = Rgb(0x8A5CD1);
inline constexpr Colour RedTeam = Rgb(0xEF4444), BlueTeam = Rgb(0x3B82F6);

// The wall behind the stage: its middle and its ends. One pair for each screen, so that one sees where one is.
struct Wall {
    Colour near, far;
};
inline constexpr Wall Sunset{Rgb(0xFFC93C), Rgb(0xFF5C7A)},  // menu
    Lagoon{Rgb(0x4DE0C8), Rgb(0x1466A8)},                    // matchmaking, lobby
    Daylight{Rgb(0x6FDCFF), Rgb(0x2A5BD7)},                  // a round: listening and imitating
    Night{Rgb(0x6A3FC0), Rgb(0x1D0F4A)},                     // a take is played back
    Party{Rgb(0xFF8FC4), Rgb(0xA62BB0)};                     // results

// ---- Above the stage: panels and dialogs ----
namespace Panel {
inline constexpr Colour Shade = Rgb(0x000000, 0.72f);  // over all that lies behind
inline constexpr Colour Background = Rgb(0x0C0C10), Card = Rgb(0x16161B), Inset = Rgb(0x1E1E25), Row = Rgb(0x1A1A21),
                        Text = Rgb(0xEDEDF2), Muted = Rgb(0x8A8A96), Good = Rgb(0x22C55E), Warn = Rgb(0xF97316),
                        Danger = Rgb(0xEF4444), Amber = Rgb(0xF5C518), Brand = Rgb(0xF472B6), Accent = Rgb(0x4A90E8),
                        Neutral = Rgb(0x383B45);
}  // namespace Panel

// ---- Letter sizes on the stage ----
inline constexpr float Shout = 220, Score = 128, Title = 72, Heading = 48, Caption = 40, Text = 32, Small = 26;

// ---- Sizes ----
inline constexpr float ScreenMargin = 40;  // from the edge of the screen, or of its safe part
inline constexpr float Finger = 108;       // the least a thumb hits while playing
inline constexpr float MainWidth = 480;    // of the next step, and of all that stands above it

// ---- Times, in seconds ----
inline constexpr double PressIn = 0.06, PressOut = 0.18, Hover = 0.12, Appear = 0.35, Leave = 0.16;

}  // namespace tovrik::Look
