#pragma once

#include "TriangleMesh.h"

namespace tovrik {

struct VertexNeeds {
    float importance = 1;  // weighs the error: low values vanish first
    float bend = 0;        // how much bones pull it to and fro, from 0 to 1: joints keep short edges
};

// Collapses edges in the order of their quadric error until the wanted number of triangles is left. Vertices on the
// border of an area only move along it, to places where others were.
void ReduceMesh(TriangleMesh& mesh, size_t wantedTriangles, std::vector<VertexNeeds> needs);

}  // namespace tovrik
