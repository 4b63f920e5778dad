#pragma once

#include <functional>

#include "TriangleMesh.h"

namespace tovrik {

// Gives every triangle its area, and cuts those which a border crosses.
void CutIntoAreas(TriangleMesh& mesh, const std::function<uint16_t(glm::vec3)>& areaAt,
                  const std::function<glm::vec3(glm::vec3)>& projectToSurface);

}  // namespace tovrik
