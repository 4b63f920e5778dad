#pragma once

#include <array>
#include <cstdint>
#include <glm/glm.hpp>
#include <vector>

namespace tovrik {

using Triangle = std::array<uint32_t, 3>;

struct TriangleMesh {
    std::vector<glm::vec3> positions;
    std::vector<uint16_t> layers;  // which layer a vertex lies on
    std::vector<Triangle> triangles;
};

}  // namespace tovrik
