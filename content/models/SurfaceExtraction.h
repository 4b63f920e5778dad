#pragma once

#include "DistanceField.h"
#include "TriangleMesh.h"

namespace tovrik {

// Adds the surface of a layer as evenly sized triangles ("surface nets").
void ExtractSurface(const Layer& layer, uint16_t layerIndex, float cellSize, TriangleMesh& mesh);

}  // namespace tovrik
