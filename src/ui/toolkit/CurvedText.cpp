#include "ui/toolkit/CurvedText.h"

#include <cmath>
#include <numbers>
#include <span>

namespace tovrik {

namespace {

using Letter = Label::PlacedLetter;

void Bend(std::span<Letter> line, const ArchSettings& arch) {
    float left = 1e9f, right = -1e9f;
    for (const Letter& letter : line) {
        left = std::min(left, letter.corners[0].x);
        right = std::max(right, letter.corners[2].x);
    }
    const float half = (right - left) / 2, centre = (left + right) / 2;
    if (half <= 0.001f) return;
    const float most = arch.maxTilt * std::numbers::pi_v<float> / 180;
    for (Letter& letter : line) {
        const Vec2 foot = (letter.corners[0] + letter.corners[1]) * 0.5f;
        const float middle = (letter.corners[0].x + letter.corners[2].x) / 2;
        const float part = std::clamp((middle - centre) / half, -1.0f, 1.0f);
        const float rise = arch.arcHeight * (1 - part * part);
        const float tilt = arch.tiltGlyphs ? std::clamp(std::atan(-2 * arch.arcHeight * part / half), -most, most) : 0;
        const float c = std::cos(tilt), s = std::sin(tilt);
        for (Vec2& corner : letter.corners) {
            const Vec2 way = corner - foot;
            corner = foot + Vec2{way.x * c - way.y * s, way.x * s + way.y * c + rise};
        }
    }
}

}  // namespace

void CurvedText::Enabled() {
    text = node->Find<Label>();
    On(Label::Changed, [this](Label* changed) {
        if (text && changed == text) Apply();
    });
    Refresh();
}

void CurvedText::Disabled() { Refresh(); }

void CurvedText::Refresh() {
    if (text) text->Rebuild();  // flat; then it says that it changed
}

void CurvedText::Apply() {
    const std::vector<Label::Line> lines = text->Lines();
    std::vector<Letter>& letters = text->MoveLetters();
    for (const Label::Line& line : lines) {
        const auto isBefore = [](std::size_t end) { return [end](const Letter& l) { return l.letter < end; }; };
        const auto from = std::ranges::partition_point(letters, isBefore(line.first));
        const auto to = std::partition_point(from, letters.end(), isBefore(line.last));
        Bend({from, to}, settings);
    }
}

}  // namespace tovrik
