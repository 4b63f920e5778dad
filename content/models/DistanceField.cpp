/*
 * Describes solids by a distance that is negative inside, zero on the surface and positive
 * outside. Builders make shapes, layers collect them in order, and the Distance overloads fold
 * shapes into a layer and layers into a piece. On top of that, Gradient, SoftNormal and
 * ProjectToSurface give directions on the surface and move points onto it, while AreaAt tells
 * which layer or patch colours a point. Distances are approximate once shapes are stretched or
 * blended, so callers should rely on the sign and on values near the surface.
 */
#include "DistanceField.h"

#include <algorithm>
#include <glm/gtx/spline.hpp>

namespace tovrik {

// The angles turn about x first, then y, then z.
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
    // A reflection in the plane x = 0 keeps the turn about x and reverses those about y and z, so
    // a tilt of -62 degrees about z becomes 62.
    shape.rotation = glm::quat(shape.rotation.w, shape.rotation.x, -shape.rotation.y, -shape.rotation.z);
    return shape;
}

Shape HalfSpace(glm::vec3 point, glm::vec3 direction) {
    return {.kind = ShapeKind::HalfSpace, .start = point, .end = glm::normalize(direction)};
}

Shape Slab(glm::vec3 point, glm::vec3 direction, float reach) {
    return {.kind = ShapeKind::Slab, .start = point, .end = glm::normalize(direction), .radii = glm::vec3(reach)};
}

// Replaces the blend the shape was made with, so a blend passed to Ellipsoid has no effect on a
// cut; the rounding of the edge counts instead.
static Shape Cut(Shape shape, Operation operation, float rounding = 0.012f) {
    shape.operation = operation;
    shape.blend = rounding;
    return shape;
}

Patch& Patch::Carve(Shape shape) {
    cuts.push_back(Cut(shape, Operation::Carve));
    return *this;
}

Patch& Patch::Keep(Shape shape) {
    cuts.push_back(Cut(shape, Operation::Keep));
    return *this;
}

// Cutting above means keeping the half space below: its direction points up, and what lies on that
// side is outside.
Patch& Patch::CutAbove(float height) { return Keep(HalfSpace({0, height, 0}, {0, 1, 0})); }
Patch& Patch::CutBelow(float height) { return Keep(HalfSpace({0, height, 0}, {0, -1, 0})); }

// Patches, fillet, detail and the face flag are not taken over. Thickness adds up, so a copy of a
// copy grows further.
Layer CopyOf(const Layer& source, const std::string& name, uint32_t colour, float thickness) {
    return {.name = name, .colour = colour, .shapes = source.shapes, .thickness = source.thickness + thickness};
}

Layer& Layer::Add(const Shape& shape) {
    shapes.push_back(shape);
    return *this;
}

Layer& Layer::AddPair(const Shape& shape) { return Add(shape).Add(Mirror(shape)); }

Layer& Layer::Carve(Shape shape) { return Add(Cut(shape, Operation::Carve)); }
Layer& Layer::Keep(Shape shape, float rounding) { return Add(Cut(shape, Operation::Keep, rounding)); }

Layer& Layer::CutAbove(float height) { return Keep(HalfSpace({0, height, 0}, {0, 1, 0})); }
Layer& Layer::CutBelow(float height) { return Keep(HalfSpace({0, height, 0}, {0, -1, 0})); }

// A Catmull-Rom curve through the points, radius included, cut into three cones per span. Clamping
// the index repeats the first and last point, which the curve needs as neighbours. The final step
// also stays in the last span: with 4 spans, step 12 becomes span 3 at 1, its end. Fewer than two
// points add nothing.
Layer& Layer::AddTube(Bone bone, const std::vector<glm::vec4>& points, Bone endBone) {
    constexpr int pieces = 3;  // between two points
    const int spans = int(points.size()) - 1;
    auto at = [&](int i) { return points[size_t(std::clamp(i, 0, spans))]; };
    auto curve = [&](int step) {
        const int span = std::min(step / pieces, spans - 1);
        return glm::catmullRom(at(span - 1), at(span), at(span + 1), at(span + 2),
                               float(step - span * pieces) / pieces);
    };
    auto share = [&](int step) { return glm::smoothstep(0.2f, 0.8f, float(step) / float(spans * pieces)); };
    for (int i = 0; i < spans * pieces; ++i) {
        const glm::vec4 from = curve(i), to = curve(i + 1);
        Shape piece = RoundCone(bone, from, to, from.w, to.w, 0.02f);
        piece.endBone = endBone;
        piece.endBoneShares = {share(i), share(i + 1)};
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
    // The slope is the sine of the cone's opening angle. Without the clamp, radii of 0.17 and 0.15
    // only 0.02 apart would give 1 and a cosine of 0, and a steeper cone the root of a negative
    // number.
    const float slope = std::clamp(difference / length, -0.999f, 0.999f);
    const float cosine = std::sqrt(1 - slope * slope);
    // Position along the slanted side, which tells whether the nearest part is the ball at the
    // start, the ball at the end or the side between them.
    const float side = along * cosine - across * slope;
    if (side < 0) return std::hypot(along, across) - shape.radii.x;
    if (side > length * cosine) return std::hypot(along - length, across) - shape.radii.y;
    return across * cosine + along * slope - shape.radii.x;
}

float Distance(const Shape& shape, glm::vec3 point) {
    if (shape.kind == ShapeKind::RoundCone) {
        // Stretching the depth of the point instead of the shape makes the cone thinner, measured
        // from the z of its start.
        point.z = shape.start.z + (point.z - shape.start.z) * shape.flatness;
        return DistanceToRoundCone(point, shape);
    }
    if (shape.kind == ShapeKind::HalfSpace) return glm::dot(point - shape.start, shape.end);
    if (shape.kind == ShapeKind::Slab) return std::abs(glm::dot(point - shape.start, shape.end)) - shape.radii.x;
    const glm::vec3 local = glm::conjugate(shape.rotation) * (point - shape.start);
    if (shape.kind == ShapeKind::Torus)
        return std::hypot(std::hypot(local.x, local.z) - shape.radii.x, local.y) - shape.radii.y;
    // Dividing by the slope turns the ratio into metres near the surface. For a ball of radius 0.2
    // and a point 0.3 away, 1.5 * 0.5 / 7.5 gives exactly 0.1. At the centre the slope is 0, so
    // the smallest radius stands in.
    const float scaled = glm::length(local / shape.radii);
    const float slope = glm::length(local / (shape.radii * shape.radii));
    return slope > 1e-6f ? scaled * (scaled - 1) / slope : -std::min({shape.radii.x, shape.radii.y, shape.radii.z});
}

// Lowers the minimum where both values are closer than the softness, at most by a quarter of it
// when they are equal: 2 cm for 0.08. Negating the inputs and the result gives a smooth maximum,
// which is how cuts work.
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
        // Only the first join applies the thickness. Later joins would blow up the combined
        // surface again, so shapes added after a cut keep their own size.
        const float thickness = thickened ? 0 : layer.thickness;
        const float left = -SmoothMinimum(thickness - limbs[0], point.x - gap, 0.015f),
                    right = -SmoothMinimum(thickness - limbs[1], -point.x - gap, 0.015f);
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
        // The limbs must be joined first, or the cut would miss them, as they are still kept apart
        // from the distance.
        joinLimbs();
        thickened = true;
        distance = -SmoothMinimum(-distance, shape.operation == Operation::Carve ? next : -next, shape.blend);
    }
    joinLimbs();
    return distance;
}

float Distance(const Piece& piece, glm::vec3 point) {
    float distance = 1e3f;
    for (const Layer& layer : piece) distance = SmoothMinimum(distance, Distance(layer, point), layer.fillet);
    return distance;
}

template <class Field> static glm::vec3 GradientOf(glm::vec3 point, float step, Field field) {
    // Four samples at the corners of a tetrahedron are enough for a gradient.
    const glm::vec3 corners[4] = {{1, -1, -1}, {-1, -1, 1}, {-1, 1, -1}, {1, 1, 1}};
    glm::vec3 sum{0};
    for (const glm::vec3& corner : corners) sum += corner * field(point + corner * step);
    // The corners add up to zero, so the value at the point cancels out and only the slope
    // remains.
    return sum / (4 * step);
}

glm::vec3 Gradient(const Piece& piece, glm::vec3 point) {
    return GradientOf(point, 0.0015f, [&](glm::vec3 p) { return Distance(piece, p); });
}

glm::vec3 SoftNormal(const Piece& piece, const Layer& own, glm::vec3 point) {
    // All shapes melt together, without cuts and gaps. Buttons and what lies below them don't know of each other.
    constexpr float softness = 0.02f;
    // A sum of exponentials is a soft union that doesn't depend on the order of shapes. The share
    // uses the original point, so it stays constant over the samples. The own layer is recognised
    // by its address and must be an element of the piece, not a copy.
    auto melted = [&](glm::vec3 p) {
        float sum = 0;
        for (const Layer& layer : piece) {
            if (&layer != &own && (layer.fillet == 0 || own.fillet == 0)) continue;
            for (const Shape& shape : layer.shapes)
                if (shape.operation == Operation::Add)
                    sum +=
                        ShareOfSide(shape.bone, point.x) * std::exp((layer.thickness - Distance(shape, p)) / softness);
        }
        return -softness * std::log(std::max(sum, 1e-30f));
    };
    // Where the surface lies far below them it was cut, and shows the cut.
    const bool isCut = melted(point) < -0.06f;
    // Shapes that share a surface also push the melted value down, but at full share it takes
    // about 20 of them to reach -0.06. A deeper point lies on a cut, and only the exact field
    // knows that face.
    return glm::normalize(isCut ? Gradient(piece, point) : GradientOf(point, 0.004f, melted));
}

glm::vec3 ProjectToSurface(const Piece& piece, glm::vec3 point) {
    for (int i = 0; i < 3; ++i) {
        const float distance = Distance(piece, point);
        if (std::abs(distance) < 1e-4f) break;
        const glm::vec3 gradient = Gradient(piece, point);
        // One Newton step. Dividing by the squared gradient corrects distances that are too long
        // or too short, and the floor of 0.05 limits the jump where the gradient almost vanishes.
        point -= gradient * (distance / std::max(glm::dot(gradient, gradient), 0.05f));
    }
    return point;
}

static bool Covers(const Patch& patch, glm::vec3 point) {
    // Starting far inside makes a patch without cuts cover its whole layer.
    float outside = -1e3f;
    for (const Shape& cut : patch.cuts) {
        const float next = Distance(cut, point);
        outside = -SmoothMinimum(-outside, cut.operation == Operation::Keep ? -next : next, cut.blend);
    }
    return outside < 0;
}

// The piece needs at least one layer. Layers are compared without their fillets, so colours change
// at a clear line, and the earlier layer wins a tie. Patches are searched from the last, and -1
// means that the layer's own colour shows.
Area AreaAt(const Piece& piece, glm::vec3 point) {
    Area area;
    float nearest = 1e3f;
    for (size_t i = 0; i < piece.size(); ++i)
        if (const float distance = Distance(piece[i], point); distance < nearest) {
            nearest = distance;
            area.layer = i;
        }
    const auto& patches = piece[area.layer].patches;
    for (int i = int(patches.size()) - 1; i >= 0 && area.patch < 0; --i)
        if (Covers(patches[size_t(i)], point)) area.patch = i;
    return area;
}

}  // namespace tovrik
