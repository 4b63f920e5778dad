#pragma once

#include "CharacterDesign.h"
#include "TriangleMesh.h"

namespace tovrik {

struct SkinnedVertex {
    glm::vec3 position{0}, normal{0, 0, 1};
    glm::vec3 colour{1};  // linear light, as glTF wants it
    glm::vec2 texture{0};
    std::array<uint8_t, 4> bones{};  // at most three are used: shaders read a missing fourth weight as one
    std::array<float, 4> weights{};
};

struct SkinnedMesh {
    std::vector<SkinnedVertex> vertices;
    std::vector<Triangle> triangles;
};

// The surface of all layers in full detail, from which meshes of any fineness are made.
// They become one mesh whose layers differ by vertex colour. The layers must outlive the sculpture.
class Sculpture {
public:
    explicit Sculpture(const std::vector<Layer>& layers);
    // About this many triangles remain visible.
    SkinnedMesh Reduce(size_t wantedTriangles) const;

private:
    const std::vector<Layer>& layers;
    TriangleMesh dense;
    std::vector<float> importance;  // of every vertex for the silhouette
};

// A thin patch just above the face that carries the painted expressions.
SkinnedMesh BuildFace(const CharacterDesign& design);

}  // namespace tovrik
