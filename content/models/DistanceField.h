#pragma once

#include <cstdint>
#include <glm/gtc/quaternion.hpp>
#include <string>
#include <vector>

#include "Skeleton.h"

namespace tovrik {

enum class ShapeKind : uint8_t { Ellipsoid, RoundCone, Torus, HalfSpace, Slab };
enum class Operation : uint8_t { Add, Carve, Keep };  // Keep leaves only what lies inside the shape

// One soft building block. It belongs to a bone; skin weights come from the nearest blocks.
struct Shape {
    ShapeKind kind = ShapeKind::Ellipsoid;
    Bone bone = Bone::Root;         // none: it follows the shapes around it
    Bone endBone = Bone::None;      // a round cone may pass from one bone to another
    glm::vec2 endBoneShares{0, 1};  // how strongly that one holds the first end and the second
    glm::vec3 start{0};             // the centre, or the first end of a round cone
    glm::vec3 end{0};               // the second end of a round cone; the direction out of a half space
    glm::vec3 radii{0.1f};          // of an ellipsoid; ring and tube of a torus; both ends of a round cone; half a slab
    glm::quat rotation{1, 0, 0, 0};
    float flatness = 1.0f;  // above 1 it squeezes a round cone from front to back
    float blend = 0.05f;    // how softly it joins the blocks before it
    Operation operation = Operation::Add;
};

Shape Ellipsoid(Bone bone, glm::vec3 centre, glm::vec3 radii, float blend = 0.05f, glm::vec3 degrees = {});
Shape RoundCone(Bone bone, glm::vec3 start, glm::vec3 end, float startRadius, float endRadius, float blend = 0.05f);
Shape Torus(Bone bone, glm::vec3 centre, float ring, float tube, glm::vec3 degrees = {}, float blend = 0.0f);
Shape Mirror(Shape shape);
// Everything on the side that the direction points away from.
Shape HalfSpace(glm::vec3 point, glm::vec3 direction);
// Everything at most this far from the plane through the point.
Shape Slab(glm::vec3 point, glm::vec3 direction, float reach);

// Part of a layer's surface in a colour of its own: a belly, or a garment that stands off the skin and ends in a hem.
struct Patch {
    uint32_t colour = 0xffffff;
    float thickness = 0;
    std::vector<Shape> cuts{};  // it covers what all of them leave

    Patch& Carve(Shape shape);
    Patch& Keep(Shape shape);
    Patch& CutAbove(float height);
    Patch& CutBelow(float height);
};

// Shapes that melt into each other, in one colour but for the patches on them.
struct Layer {
    std::string name;
    uint32_t colour = 0xffffff;    // sRGB, 0xRRGGBB
    std::vector<Shape> shapes{};   // a cut only touches what was added before it
    std::vector<Patch> patches{};  // later ones cover earlier ones
    float thickness = 0;           // blows the added shapes up, for hair over a copy of the head
    float fillet = 0.015f;         // how softly it meets the layers before it; 0 for what sits on them like a button
    bool carriesFace = false;      // the face picture is laid over this layer
    float detail = 1.0f;           // 1.5 keeps about half as many triangles again

    Layer& Add(const Shape& shape);
    Layer& AddPair(const Shape& shape);  // the shape and its mirror image
    Layer& Carve(Shape shape);
    Layer& Keep(Shape shape, float rounding = 0.012f);
    Layer& CutAbove(float height);
    Layer& CutBelow(float height);
    // A curved tube through the points, for horns, tails and locks of hair.
    Layer& AddTube(Bone bone, const std::vector<glm::vec4>& pointsWithRadius, Bone endBone = Bone::None);
};

// Hair follows the head exactly when it starts as its thicker copy.
Layer CopyOf(const Layer& source, const std::string& name, uint32_t colour, float thickness);

// Layers that have grown together to one closed surface: their colours meet in clean lines, and nothing comes apart
// when it moves. Pieces overlap and move against each other.
using Piece = std::vector<Layer>;

float Distance(const Shape& shape, glm::vec3 point);
float Distance(const Layer& layer, glm::vec3 point);
float Distance(const Piece& piece, glm::vec3 point);
glm::vec3 Gradient(const Piece& piece, glm::vec3 point);
// The direction in which a layer's surface faces there, regardless of folds that are smaller than a triangle.
glm::vec3 SoftNormal(const Piece& piece, const Layer& layer, glm::vec3 point);
// Moves a point near the surface onto it.
glm::vec3 ProjectToSurface(const Piece& piece, glm::vec3 point);

// What colours a point of the surface: a layer, or one of its patches.
struct Area {
    size_t layer = 0;
    int patch = -1;
};
Area AreaAt(const Piece& piece, glm::vec3 point);

}  // namespace tovrik
