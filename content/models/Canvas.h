#pragma once

#include <cstdint>
#include <glm/glm.hpp>
#include <vector>

namespace tovrik {

using Outline = std::vector<glm::vec2>;

// A picture whose coordinates reach from -1 to 1 with y upwards. All edges are smooth.
class Canvas {
public:
    Canvas(int size, uint32_t edgeColour);
    // clip, if given, limits the paint to the inside of another outline.
    void Fill(const Outline& outline, uint32_t colour, float opacity = 1, const Outline* clip = nullptr,
              float softness = 0);
    void Stroke(const Outline& line, float width, uint32_t colour, bool closed = false, const Outline* clip = nullptr);
    const std::vector<uint8_t>& Pixels() const { return pixels; }

private:
    template <class Coverage>
    void Paint(glm::vec2 low, glm::vec2 high, uint32_t colour, float opacity, const Outline* clip, Coverage coverage);
    int size;
    std::vector<uint8_t> pixels;  // RGBA, not multiplied by alpha
};

Outline Ellipse(glm::vec2 centre, glm::vec2 radii, float degrees = 0);

}  // namespace tovrik
