#pragma once

#include "CharacterDesign.h"
#include "MeshReduction.h"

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

// Part of a piece's surface that looks alike.
struct SculptedArea {
    size_t piece;
    const Layer* layer;
    uint32_t colour;
    float thickness;
};

// The surface of all pieces in full detail, from which meshes of any fineness are made.
// They become one mesh whose areas differ by vertex colour. The pieces must outlive the sculpture.
class Sculpture {
public:
    explicit Sculpture(const std::vector<Piece>& pieces);
    // About this many triangles remain visible.
    SkinnedMesh Reduce(size_t wantedTriangles) const;

private:
    struct VertexArea {
        const SculptedArea* area = nullptr;  // one of them, on a border
        bool isOnBorder = false;
    };
    uint16_t FindArea(const SculptedArea& wanted);
    std::vector<VertexArea> AreasOfVertices(const TriangleMesh& mesh) const;

    const std::vector<Piece>& pieces;
    std::vector<SculptedArea> areas;
    TriangleMesh dense;
    std::vector<VertexNeeds> needs;  // of every vertex
};

// A thin patch just above the face that carries the painted expressions.
SkinnedMesh BuildFace(const CharacterDesign& design);

}  // namespace tovrik
