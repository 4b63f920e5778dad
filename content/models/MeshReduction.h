#pragma once

#include "TriangleMesh.h"

namespace tovrik {

// Collapses edges in the order of their quadric error until the wanted number of triangles is left.
// importance weighs the error around each vertex: low values vanish first.
void ReduceMesh(TriangleMesh& mesh, size_t wantedTriangles, const std::vector<float>& importance);

}  // namespace tovrik
