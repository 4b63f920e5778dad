#include "engine/device/Keys.h"

#include <algorithm>
#include <array>
#include <cstddef>

namespace tovrik {

namespace {

constexpr std::array<std::string_view, std::size_t(Key::Count)> Names{"None",
                                                                      "Escape",
                                                                      "Enter",
                                                                      "Space",
                                                                      "Tab",
                                                                      "Backspace",
                                                                      "Delete",
                                                                      "Insert",
                                                                      "Home",
                                                                      "End",
                                                                      "Page Up",
                                                                      "Page Down",
                                                                      "Caps Lock",
                                                                      "Left Shift",
                                                                      "Right Shift",
                                                                      "A",
                                                                      "B",
                                                                      "C",
                                                                      "D",
                                                                      "E",
                                                                      "F",
                                                                      "G",
                                                                      "H",
                                                                      "I",
                                                                      "J",
                                                                      "K",
                                                                      "L",
                                                                      "M",
                                                                      "N",
                                                                      "O",
                                                                      "P",
                                                                      "Q",
                                                                      "R",
                                                                      "S",
                                                                      "T",
                                                                      "U",
                                                                      "V",
                                                                      "W",
                                                                      "X",
                                                                      "Y",
                                                                      "Z",
                                                                      "0",
                                                                      "1",
                                                                      "2",
                                                                      "3",
                                                                      "4",
                                                                      "5",
                                                                      "6",
                                                                      "7",
                                                                      "8",
                                                                      "9",
                                                                      "F1",
                                                                      "F2",
                                                                      "F3",
                                                                      "F4",
                                                                      "F5",
                                                                      "F6",
                                                                      "F7",
                                                                      "F8",
                                                                      "F9",
                                                                      "F10",
                                                                      "F11",
                                                                      "F12",
                                                                      "Left",
                                                                      "Right",
                                                                      "Up",
                                                                      "Down",
                                                                      "Left Control",
                                                                      "Right Control",
                                                                      "Left Alt",
                                                                      "Right Alt",
                                                                      "-",
                                                                      "=",
                                                                      "[",
                                                                      "]",
                                                                      "\\",
                                                                      ";",
                                                                      "'",
                                                                      "`",
                                                                      ",",
                                                                      ".",
                                                                      "/",
                                                                      "Keypad 0",
                                                                      "Keypad 1",
                                                                      "Keypad 2",
                                                                      "Keypad 3",
                                                                      "Keypad 4",
                                                                      "Keypad 5",
                                                                      "Keypad 6",
                                                                      "Keypad 7",
                                                                      "Keypad 8",
                                                                      "Keypad 9",
                                                                      "Keypad Enter",
                                                                      "Keypad +",
                                                                      "Keypad -",
                                                                      "Keypad *",
                                                                      "Keypad /",
                                                                      "Keypad ."};
static_assert(!Names.back().empty());

bool isPresent = false;
std::array<bool, std::size_t(Key::Count)> held{};
std::vector<Key> pressed;

}  // namespace

bool IsKnown(Key key) { return key > Key::None && key < Key::Count; }
std::string_view NameOf(Key key) { return Names[IsKnown(key) ? std::size_t(key) : 0]; }

bool Keyboard::IsPresent() { return isPresent; }
bool Keyboard::WasPressed(Key key) { return std::ranges::find(pressed, key) != pressed.end(); }
bool Keyboard::IsHeld(Key key) { return IsKnown(key) && held[std::size_t(key)]; }
std::vector<Key> Keyboard::Pressed() { return pressed; }

std::string Keyboard::LabelOf(Key key) {
    std::string label = readLabel ? readLabel(key) : "";
    return label.empty() ? std::string(NameOf(key)) : label;
}

void Keyboard::SetPresent(bool present) { isPresent = present; }
void Keyboard::BeginFrame() { pressed.clear(); }

void Keyboard::Press(Key key) {
    if (!IsKnown(key) || held[std::size_t(key)]) return;
    held[std::size_t(key)] = true;
    pressed.push_back(key);
}

void Keyboard::Release(Key key) {
    if (IsKnown(key)) held[std::size_t(key)] = false;
}

void Keyboard::ReleaseAll() { held.fill(false); }

}  // namespace tovrik
