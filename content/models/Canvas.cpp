/*
 * Paints outlines and lines into a square picture by asking, for each pixel, how far it is from
 * the shape. Fill and Stroke find the bounds of their shape and hand Paint a function that turns
 * distance into coverage. Paint then blends the colour over what the pixels hold already, so later
 * calls cover earlier ones.
 */
#include "Canvas.h"

#include <algorithm>
#include <cmath>

namespace tovrik {

static float DistanceToPiece(glm::vec2 point, glm::vec2 a, glm::vec2 b) {
    const glm::vec2 line = b - a, offset = point - a;
    // The clamp makes points beyond either end measure to that end. The lower limit of the divisor
    // keeps a piece of no length from dividing by zero; it then counts as a single point.
    const float along = std::clamp(glm::dot(offset, line) / std::max(glm::dot(line, line), 1e-12f), 0.0f, 1.0f);
    return glm::length(offset - line * along);
}

// Negative inside the outline.
static float SignedDistance(const Outline& outline, glm::vec2 point) {
    float distance = 1e3f;
    bool inside = false;
    for (size_t i = 0, j = outline.size() - 1; i < outline.size(); j = i++) {
        const glm::vec2 a = outline[i], b = outline[j];
        distance = std::min(distance, DistanceToPiece(point, a, b));
        // Counts the edges to the right of the point; an odd number means inside. In a square from
        // -1 to 1, the point (0, 0) has one such edge and (-2, 0) has two. Comparing both ends the
        // same way skips level edges, which would divide by zero, and counts a shared corner once.
        if ((a.y > point.y) != (b.y > point.y) && point.x < (b.x - a.x) * (point.y - a.y) / (b.y - a.y) + a.x)
            inside = !inside;
    }
    return inside ? -distance : distance;
}

static void Extend(const Outline& outline, glm::vec2& low, glm::vec2& high) {
    for (glm::vec2 point : outline) {
        low = glm::min(low, point);
        high = glm::max(high, point);
    }
}

Outline Ellipse(glm::vec2 centre, glm::vec2 radii, float degrees) {
    constexpr int count = 40;
    const float turn = glm::radians(degrees);
    Outline outline;
    for (int i = 0; i < count; ++i) {
        const float angle = glm::radians(360.0f * i / count);
        // The radii are applied before the turn, so they run along the ellipse's own axes.
        const glm::vec2 p = glm::vec2(glm::cos(angle), glm::sin(angle)) * radii;
        outline.push_back(centre + glm::vec2(p.x * glm::cos(turn) - p.y * glm::sin(turn),
                                             p.x * glm::sin(turn) + p.y * glm::cos(turn)));
    }
    return outline;
}

// Transparent pixels carry the edge colour too, otherwise smaller versions of the picture get pale rims.
Canvas::Canvas(int size, uint32_t edgeColour) : size(size), pixels(size_t(size) * size * 4) {
    for (size_t i = 0; i < pixels.size(); i += 4)
        for (int c = 0; c < 3; ++c) pixels[i + c] = uint8_t(edgeColour >> (16 - 8 * c));
}

template <class Coverage>
void Canvas::Paint(glm::vec2 low, glm::vec2 high, uint32_t colour, float opacity, const Outline* clip,
                   Coverage coverage) {
    const float pixel = 2.0f / size;
    // Turns a coordinate into a pixel index: -1 becomes 0 and 1 becomes the size. Rows run
    // downwards, which is why the loop over y passes negated heights with high and low exchanged.
    auto column = [&](float x) { return std::clamp(int((x + 1) / pixel), 0, size); };
    for (int y = column(-high.y - 2 * pixel); y < column(-low.y + 3 * pixel); ++y)
        for (int x = column(low.x - 2 * pixel); x < column(high.x + 3 * pixel); ++x) {
            const glm::vec2 point{(x + 0.5f) * pixel - 1, 1 - (y + 0.5f) * pixel};
            float amount = coverage(point, pixel) * opacity;
            // The clip fades over one pixel around its edge, so clipped paint is as smooth as the
            // rest.
            if (amount > 0 && clip) amount *= std::clamp(0.5f - SignedDistance(*clip, point) / pixel, 0.0f, 1.0f);
            if (amount <= 0) continue;
            uint8_t* target = &pixels[(size_t(y) * size + x) * 4];
            // Colours are stored without alpha, so they are weighted by it here and divided again.
            // Half-opaque paint on an empty pixel keeps its full colour and gets alpha 0.5; on an
            // opaque pixel it gives the mean of both. Alpha is above zero because the amount is.
            const float below = target[3] / 255.0f * (1 - amount), alpha = amount + below;
            for (int c = 0; c < 3; ++c) {
                const float paint = float((colour >> (16 - 8 * c)) & 255);
                target[c] = uint8_t(std::lround((paint * amount + target[c] * below) / alpha));
            }
            target[3] = uint8_t(std::lround(alpha * 255));
        }
}

void Canvas::Fill(const Outline& outline, uint32_t colour, float opacity, const Outline* clip, float softness) {
    glm::vec2 low{1e3f}, high{-1e3f};
    Extend(outline, low, high);
    Paint(low, high, colour, opacity, clip, [&](glm::vec2 point, float pixel) {
        const float distance = SignedDistance(outline, point);
        // A soft fill fades inwards from the outline and is full at the depth of `softness`; a
        // hard one is centred on the outline and one pixel wide.
        return softness > 0 ? glm::smoothstep(0.0f, softness, -distance)
                            : std::clamp(0.5f - distance / pixel, 0.0f, 1.0f);
    });
}

void Canvas::Stroke(const Outline& line, float width, uint32_t colour, bool closed, const Outline* clip) {
    glm::vec2 low{1e3f}, high{-1e3f};
    Extend(line, low, high);
    Paint(low - width, high + width, colour, 1, clip, [&](glm::vec2 point, float pixel) {
        // The piece from the last point to the first counts for closed lines only; 1e3 is farther
        // than any real piece.
        float distance = closed ? DistanceToPiece(point, line.back(), line.front()) : 1e3f;
        for (size_t i = 0; i + 1 < line.size(); ++i)
            distance = std::min(distance, DistanceToPiece(point, line[i], line[i + 1]));
        return std::clamp(0.5f - (distance - width / 2) / pixel, 0.0f, 1.0f);
    });
}

}  // namespace tovrik
