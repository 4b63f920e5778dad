// The keyboard as the game sees it. Key numbers are stored in the player's settings, so they never change.
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace tovrik {

// clang-format off
enum class Key : int {  // NOLINT(performance-enum-size): stored numbers are cast as they come
    None = 0,
    Escape = 1,  // on phones also the Back button
    Enter = 2, Space = 3, Tab = 4, Backspace = 5, Delete = 6, Insert = 7,
    Home = 8, End = 9, PageUp = 10, PageDown = 11,
    CapsLock = 12, LeftShift = 13, RightShift = 14,
    A = 15, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Digit0 = 41, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
    F1 = 51, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    Left = 63, Right = 64, Up = 65, Down = 66,
    LeftControl = 67, RightControl = 68, LeftAlt = 69, RightAlt = 70,
    Minus = 71, Equals = 72, LeftBracket = 73, RightBracket = 74, Backslash = 75, Semicolon = 76, Quote = 77,
    Backquote = 78, Comma = 79, Period = 80, Slash = 81,
    Keypad0 = 82, Keypad1, Keypad2, Keypad3, Keypad4, Keypad5, Keypad6, Keypad7, Keypad8, Keypad9,
    KeypadEnter = 92, KeypadPlus = 93, KeypadMinus = 94, KeypadTimes = 95, KeypadDivide = 96, KeypadPeriod = 97,
    Count = 98
};
// clang-format on
static_assert(int(Key::V) == 36 && int(Key::Z) == 40 && int(Key::F12) == 62);

bool IsKnown(Key key);             // a number from the store may be none of these
std::string_view NameOf(Key key);  // "V", "Left Shift"; "None" for unknown numbers

class Keyboard {
public:
    static bool IsPresent();          // a real one; phones usually have none
    static bool WasPressed(Key key);  // went down since the last frame; repeats don't count
    static bool IsHeld(Key key);
    static std::vector<Key> Pressed();    // all that went down since the last frame, in order
    static std::string LabelOf(Key key);  // what is written on it; its name where nobody knows

    // For the display, and for tests in its place.
    static void SetPresent(bool isPresent);
    static inline std::function<std::string(Key)> readLabel;  // from the player's layout; empty: there is none
    static void BeginFrame();                                 // forgets what was pressed
    static void Press(Key key);
    static void Release(Key key);
    static void ReleaseAll();  // the window lost the keyboard
};

}  // namespace tovrik
