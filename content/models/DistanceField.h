#pragma once

#include <cstdint>
#include <glm/gtc/quaternion.hpp>
#include <string>
#include <vector>

#include "Skeleton.h"

namespace tovrik {

enum class ShapeKind : uint8_t { Ellipsoid, RoundCone, Torus, HalfSpace };
enum class Operation : uint8_t { Add, Carve, Keep };  // Keep leaves only what lies inside the shape

// One soft building block. It belongs to a bone; skin weights come from the nearest blocks.
struct Shape {
    ShapeKind kind = ShapeKind::Ellipsoid;
    Bone bone = Bone::Root;
    Bone endBone = Bone::None;  // a round cone may pass from one bone to another
    glm::vec3 start{0};         // the centre, or the first end of a round cone
    glm::vec3 end{0};           // the second end of a round cone; the direction out of a half space
    glm::vec3 radii{0.1f};      // of an ellipsoid; ring and tube of a torus; both ends of a round cone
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

// A layer is a closed surface of one colour. Layers overlap, so every colour border is crisp.
struct Layer {
    std::string name;
    uint32_t colour = 0xffffff;   // sRGB, 0xRRGGBB
    std::vector<Shape> shapes{};  // a cut only touches what was added before it
    float thickness = 0;          // blows the added shapes up, for clothes over a copy of the body
    bool carriesFace = false;     // the face picture is laid over this layer
    float detail = 1.0f;          // 1.5 keeps about half as many triangles again

    Layer& Add(const Shape& shape);
    Layer& AddPair(const Shape& shape);  // the shape and its mirror image
    Layer& Carve(Shape shape);
    Layer& Keep(Shape shape);
    Layer& CutAbove(float height);
    Layer& CutBelow(float height);
    // A bent tube through the points, for horns, tails and tufts.
    Layer& AddTube(Bone bone, const std::vector<glm::vec4>& pointsWithRadius, Bone endBone = Bone::None);
};

// Clothes and patches of colour follow the body exactly when they start as its thicker copy.
Layer CopyOf(const Layer& source, const std::string& name, uint32_t colour, float thickness);

float Distance(const Shape& shape, glm::vec3 point);
float Distance(const Layer& layer, glm::vec3 point);
glm::vec3 Gradient(const Layer& layer, glm::vec3 point);
// Moves a point near the surface onto it.
glm::vec3 ProjectToSurface(const Layer& layer, glm::vec3 point);

}  // namespace tovrik
