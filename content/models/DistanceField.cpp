#include "DistanceField.h"

#include <algorithm>

namespace tovrik {

static glm::quat FromDegrees(glm::vec3 degrees) { return glm::quat(glm::radians(degrees)); }

Shape Ellipsoid(Bone bone, glm::vec3 centre, glm::vec3 radii, float blend, glm::vec3 degrees) {
    return {.kind = ShapeKind::Ellipsoid,
            .bone = bone,
            .start = centre,
            .radii = radii,
            .rotation = FromDegrees(degrees),
            .blend = blend};
}

Shape RoundCone(Bone bone, glm::vec3 start, glm::vec3 end, float startRadius, float endRadius, float blend) {
    return {.kind = ShapeKind::RoundCone,
            .bone = bone,
            .start = start,
            .end = end,
            .radii = {startRadius, endRadius, 0},
            .blend = blend};
}

Shape Torus(Bone bone, glm::vec3 centre, float ring, float tube, glm::vec3 degrees, float blend) {
    return {.kind = ShapeKind::Torus,
            .bone = bone,
            .start = centre,
            .radii = {ring, tube, 0},
            .rotation = FromDegrees(degrees),
            .blend = blend};
}

Shape Mirror(Shape shape) {
    shape.bone = MirrorBone(shape.bone);
    if (shape.endBone != Bone::None) shape.endBone = MirrorBone(shape.endBone);
    shape.start.x = -shape.start.x;
    shape.end.x = -shape.end.x;
    shape.rotation = glm::quat(shape.rotation.w, shape.rotation.x, -shape.rotation.y, -shape.rotation.z);
    return shape;
}

Shape HalfSpace(glm::vec3 point, glm::vec3 direction) {
    return {.kind = ShapeKind::HalfSpace, .start = point, .end = glm::normalize(direction)};
}

Layer CopyOf(const Layer& source, const std::string& name, uint32_t colour, float thickness) {
    return {.name = name, .colour = colour, .shapes = source.shapes, .thickness = source.thickness + thickness};
}

Layer& Layer::Add(const Shape& shape) {
    shapes.push_back(shape);
    return *this;
}

Layer& Layer::AddPair(const Shape& shape) { return Add(shape).Add(Mirror(shape)); }

Layer& Layer::Carve(Shape shape) {
    shape.operation = Operation::Carve;
    shape.blend = 0.012f;
    return Add(shape);
}

Layer& Layer::Keep(Shape shape) {
    shape.operation = Operation::Keep;
    shape.blend = 0.012f;
    return Add(shape);
}

Layer& Layer::CutAbove(float height) { return Keep(HalfSpace({0, height, 0}, {0, 1, 0})); }
Layer& Layer::CutBelow(float height) { return Keep(HalfSpace({0, height, 0}, {0, -1, 0})); }

Layer& Layer::AddTube(Bone bone, const std::vector<glm::vec4>& points, Bone endBone) {
    const size_t half = points.size() / 2;
    for (size_t i = 0; i + 1 < points.size(); ++i) {
        Shape piece = RoundCone(bone, points[i], points[i + 1], points[i].w, points[i + 1].w, 0.02f);
        if (endBone != Bone::None) {
            if (i + 1 == half) piece.endBone = endBone;
            if (i + 1 > half) piece.bone = endBone;
        }
        Add(piece);
    }
    return *this;
}

static float DistanceToRoundCone(glm::vec3 point, const Shape& shape) {
    const glm::vec3 axis = shape.end - shape.start;
    const float length = std::max(glm::length(axis), 1e-4f);
    const float difference = shape.radii.x - shape.radii.y;
    const glm::vec3 offset = point - shape.start;
    const float along = glm::dot(offset, axis) / length;
    const float across = std::sqrt(std::max(glm::dot(offset, offset) - along * along, 0.0f));
    const float slope = std::clamp(difference / length, -0.999f, 0.999f);
    const float cosine = std::sqrt(1 - slope * slope);
    const float side = along * cosine - across * slope;
    if (side < 0) return std::hypot(along, across) - shape.radii.x;
    if (side > length * cosine) return std::hypot(along - length, across) - shape.radii.y;
    return across * cosine + along * slope - shape.radii.x;
}

float Distance(const Shape& shape, glm::vec3 point) {
    if (shape.kind == ShapeKind::RoundCone) {
        point.z = shape.start.z + (point.z - shape.start.z) * shape.flatness;
        return DistanceToRoundCone(point, shape);
    }
    if (shape.kind == ShapeKind::HalfSpace) return glm::dot(point - shape.start, shape.end);
    const glm::vec3 local = glm::conjugate(shape.rotation) * (point - shape.start);
    if (shape.kind == ShapeKind::Torus)
        return std::hypot(std::hypot(local.x, local.z) - shape.radii.x, local.y) - shape.radii.y;
    const float scaled = glm::length(local / shape.radii);
    const float slope = glm::length(local / (shape.radii * shape.radii));
    return slope > 1e-6f ? scaled * (scaled - 1) / slope : -std::min({shape.radii.x, shape.radii.y, shape.radii.z});
}

static float SmoothMinimum(float a, float b, float softness) {
    if (softness <= 0) return std::min(a, b);
    const float overlap = std::max(softness - std::abs(a - b), 0.0f) / softness;
    return std::min(a, b) - overlap * overlap * softness * 0.25f;
}

float Distance(const Layer& layer, glm::vec3 point) {
    // Left and right limbs join the middle, but never each other: that would tear when one leg steps forward.
    // Clothes leave a narrower gap between the legs than the body, so they cover it there as well.
    constexpr float far = 1e3f;
    const float gap = std::max(0.008f, 0.02f - layer.thickness);
    float distance = far, limbs[2] = {far, far}, limbBlend = 0;
    bool thickened = false;
    auto joinLimbs = [&] {
        const float thickness = thickened ? 0 : layer.thickness;
        const float left = std::max(limbs[0] - thickness, gap - point.x),
                    right = std::max(limbs[1] - thickness, gap + point.x);
        distance -= thickness;
        distance = std::min(SmoothMinimum(distance, left, limbBlend), SmoothMinimum(distance, right, limbBlend));
        limbs[0] = limbs[1] = far;
    };
    for (const Shape& shape : layer.shapes) {
        const float next = Distance(shape, point);
        if (shape.operation == Operation::Add) {
            const int side = SideOf(shape.bone);
            float& target = side == 0 ? distance : limbs[side > 0 ? 0 : 1];
            if (side != 0 && target == far) limbBlend = shape.blend;
            target = SmoothMinimum(target, next, shape.blend);
            continue;
        }
        joinLimbs();
        thickened = true;
        distance = -SmoothMinimum(-distance, shape.operation == Operation::Carve ? next : -next, shape.blend);
    }
    joinLimbs();
    return distance;
}

glm::vec3 Gradient(const Layer& layer, glm::vec3 point) {
    constexpr float step = 0.0015f;
    // Four samples at the corners of a tetrahedron are enough for a gradient.
    const glm::vec3 corners[4] = {{1, -1, -1}, {-1, -1, 1}, {-1, 1, -1}, {1, 1, 1}};
    glm::vec3 sum{0};
    for (const glm::vec3& corner : corners) sum += corner * Distance(layer, point + corner * step);
    return sum / (4 * step);
}

glm::vec3 ProjectToSurface(const Layer& layer, glm::vec3 point) {
    for (int i = 0; i < 4; ++i) {
        const glm::vec3 gradient = Gradient(layer, point);
        const float steepness = std::max(glm::dot(gradient, gradient), 0.05f);
        point -= gradient * (Distance(layer, point) / steepness);
    }
    return point;
}

}  // namespace tovrik
