#pragma once

#include "DistanceField.h"
#include "TriangleMesh.h"

namespace tovrik {

// The surface as evenly sized triangles ("surface nets"), without areas.
TriangleMesh ExtractSurface(const Piece& piece, float cellSize);

}  // namespace tovrik
