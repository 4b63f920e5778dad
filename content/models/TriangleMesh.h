#pragma once

#include <array>
#include <cstdint>
#include <glm/glm.hpp>
#include <vector>

namespace tovrik {

using Triangle = std::array<uint32_t, 3>;

// Areas differ in colour. They meet along edges, never within a triangle.
struct TriangleMesh {
    std::vector<glm::vec3> positions;
    std::vector<Triangle> triangles;
    std::vector<uint16_t> areas;  // of every triangle
};

}  // namespace tovrik
