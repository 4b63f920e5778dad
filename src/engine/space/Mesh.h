// Mesh: triangles, grouped by the place of a material. Shared and never changed once it is made.
#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/interface/Geometry.h"
#include "engine/scene/Geometry3D.h"

namespace tovrik {

// An upright box in space. Nothing is inside until a point was added.
struct Bounds {
    Vec3 min{1e9f, 1e9f, 1e9f}, max{-1e9f, -1e9f, -1e9f};
    bool IsEmpty() const { return max.x < min.x; }
    Vec3 Centre() const { return (min + max) * 0.5f; }
    Vec3 Size() const { return IsEmpty() ? Vec3{} : max - min; }
    void Add(Vec3 point);
    void Add(const Bounds& other);
    Bounds In(const Frame3D& frame) const;  // the upright box round this one, seen from outside that frame
};

struct MeshVertex {
    Vec3 position, normal;
    Vec2 uv;                            // {0, 0} is the lower left of a picture
    std::uint32_t colour = 0xFFFFFFFF;  // bytes in memory: red, green, blue, alpha
    std::array<std::uint8_t, 4> bones{};
    std::array<float, 4> weights{};  // sum to 1; all zero in a mesh without bones
};

struct MeshPart {
    int material = -1;  // of the model's; -1: none
    std::uint32_t firstIndex = 0, indexCount = 0;
};

struct Mesh {
    std::string name;
    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> indices;  // three a triangle, counter-clockwise for whoever sees its front
    std::vector<MeshPart> parts;
    bool hasBones = false;
    Bounds bounds;

    // Ready-made ones, about their middle, with one part each.
    static std::shared_ptr<const Mesh> Sphere();    // 1 m across
    static std::shared_ptr<const Mesh> Cylinder();  // 1 m across and 2 m high
    static std::shared_ptr<const Mesh> Plane();     // 1 m by 1 m, lying, seen from above
    static std::shared_ptr<const Mesh> Quad();      // 1 m by 1 m, standing, seen by whoever looks along +Z
};

}  // namespace tovrik
