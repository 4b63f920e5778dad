/*
 * Draws a posed character without a graphics card, into a picture with a transparent background.
 * WorldMatrices and SkinMatrices turn the pose into one matrix for each bone, and Skin uses them
 * to move the vertices. FrameHead and FrameWhole measure those moved points to choose a camera,
 * and DrawCharacter paints them on an Easel, which keeps colour and depth at three times the final
 * size. The order of drawing matters: outline, then body, then the partly transparent face, which
 * blends with what lies under it. Finish averages the fine pixels at the end.
 */
#include "CharacterPicture.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

namespace tovrik {

namespace {

using glm::vec2;
using glm::vec3;
using glm::vec4;

using BoneMatrices = std::array<glm::mat4, BoneCount>;

BoneMatrices WorldMatrices(const BonePose& pose) {
    BoneMatrices world;
    // A single pass is enough only as long as each parent has a lower number than its children.
    for (int i = 0; i < BoneCount; ++i) {
        const BoneTransform& bone = pose[i];
        const glm::mat4 local = glm::translate(glm::mat4(1), bone.translation) * glm::mat4_cast(bone.rotation) *
                                glm::scale(glm::mat4(1), bone.scale);
        const Bone parent = GetBoneInfo(Bone(i)).parent;
        world[i] = parent == Bone::None ? local : world[int(parent)] * local;
    }
    return world;
}

// From the rest pose to this one.
BoneMatrices SkinMatrices(const Sitter& sitter, const BonePose& pose) {
    BoneMatrices matrices = WorldMatrices(pose);
    // Vertices are stored in the rest pose, so the joint's rest position is taken away first and
    // the bone's matrix applied after it. A joint that the pose leaves in place and unturned thus
    // leaves its vertices where they were.
    for (int i = 0; i < BoneCount; ++i) matrices[i] = glm::translate(matrices[i], -sitter.skeleton[Bone(i)]);
    return matrices;
}

struct Point {
    vec3 position, normal, colour;
    vec2 texture;
};

std::vector<Point> Skin(const SkinnedMesh& mesh, const BoneMatrices& matrices) {
    std::vector<Point> points;
    for (const SkinnedVertex& vertex : mesh.vertices) {
        glm::mat4 blend(0);
        // Three are enough, since AssignWeights fills no more; slots left empty have weight zero.
        for (int i = 0; i < 3; ++i) blend += matrices[vertex.bones[i]] * vertex.weights[i];
        // Blending and scaling change the length of a normal, so it is normalised again. The
        // colour goes back from linear light to display values, in which Shade works.
        points.push_back({vec3(blend * vec4(vertex.position, 1)), glm::normalize(glm::mat3(blend) * vertex.normal),
                          glm::pow(vertex.colour, vec3(1 / 2.2f)), vertex.texture});
    }
    return points;
}

vec4 Sample(const Picture& picture, vec2 place) {
    // Texel centres lie at halves: in a picture 4 wide, the place 0.5 becomes 1.5, midway between
    // texels 1 and 2. Beyond the border the outermost texel is repeated.
    const vec2 pixel = place * vec2(picture.width, picture.height) - 0.5f;
    const glm::ivec2 corner = glm::floor(pixel);
    const vec2 part = pixel - vec2(corner);
    vec4 sum(0);
    for (int i = 0; i < 4; ++i) {
        const int x = std::clamp(corner.x + (i & 1), 0, picture.width - 1);
        const int y = std::clamp(corner.y + (i >> 1), 0, picture.height - 1);
        const uint8_t* texel = &picture.pixels[(size_t(y) * picture.width + x) * 4];
        const float weight = (i & 1 ? part.x : 1 - part.x) * (i >> 1 ? part.y : 1 - part.y);
        sum += vec4(texel[0], texel[1], texel[2], texel[3]) / 255.0f * weight;
    }
    return sum;
}

// The look of the stage: shadows turn towards violet, with a soft edge, and a light rim above.
vec3 Shade(vec3 base, vec3 normal, vec3 toEye, float shine) {
    const vec3 toLight = glm::normalize(vec3(0.45f, 0.75f, 0.75f));
    const float light = glm::dot(normal, toLight);
    // Full shadow begins only where a surface turns clearly away from the light, at -0.30, and
    // ends at -0.08, so surfaces lit from the side still count as bright.
    vec3 colour = glm::mix(base * vec3(0.70f, 0.60f, 0.80f), base, glm::smoothstep(-0.30f, -0.08f, light));
    colour = glm::mix(colour, vec3(1, 0.98f, 0.92f), shine * 0.16f * glm::smoothstep(0.6f, 1.0f, light));
    // Strongest where the surface is seen edge-on and faces upwards.
    const float rim = (1 - std::max(glm::dot(normal, toEye), 0.0f)) * glm::smoothstep(-0.1f, 0.5f, normal.y);
    // Goes a share of the way that is left to white, so it can't overshoot: with full shine and
    // rim, 0.5 becomes 0.64.
    return colour + (1.0f - colour) * shine * 0.28f * glm::smoothstep(0.50f, 0.72f, rim);
}

class Easel {
public:
    explicit Easel(const Framing& framing)
        : framing(framing),
          size(framing.size * Fineness),
          view(glm::perspective(glm::radians(framing.fieldOfView), 1.0f, 0.1f, 50.0f) *
               glm::lookAt(framing.eye, framing.target, vec3(0, 1, 0))),
          paint(size_t(size) * size, vec4(0)),
          depth(size_t(size) * size, 1e9f) {}

    vec3 ToEye(vec3 point) const { return glm::normalize(framing.eye - point); }
    float OutlineWidth(vec3 point) const {
        // A fixed share of half the picture's height at the point's distance, so the line looks
        // equally wide near and far until a limit takes over. With a field of 40 degrees it is
        // about 0.0076 at distance 2, and at distance 8 it is held at 0.012.
        const float share = 0.0105f * std::tan(glm::radians(framing.fieldOfView / 2));
        return std::clamp(share * glm::distance(framing.eye, point), 0.004f, 0.012f);
    }

    // Calls `colourOf` with the mixed point for every pixel that lies in front of what is drawn already.
    enum class Side : uint8_t { Front, Back };
    template <class ColourOf>
    void Draw(const std::vector<Point>& points, const std::vector<Triangle>& triangles, Side side, ColourOf colourOf) {
        for (const Triangle& triangle : triangles) {
            vec3 corners[3];  // pixels, and one over the distance
            for (int i = 0; i < 3; ++i) {
                const vec4 place = view * vec4(points[triangle[i]].position, 1);
                // Pixel rows run downwards, hence the change of sign for y. Triangles are not
                // clipped, so their points must lie in front of the eye.
                corners[i] = {(place.x / place.w * 0.5f + 0.5f) * size, (0.5f - place.y / place.w * 0.5f) * size,
                              1 / place.w};
            }
            const vec2 a(corners[0]), b(corners[1]), c(corners[2]);
            const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
            // The area is signed, and since y points down, triangles that face the eye come out
            // negative. Those without area are skipped, as it is a divisor below.
            if (area == 0 || (area < 0) != (side == Side::Front)) continue;
            const glm::ivec2 low = glm::clamp(glm::ivec2(glm::floor(glm::min(a, glm::min(b, c)))), 0, size);
            const glm::ivec2 high = glm::clamp(glm::ivec2(glm::ceil(glm::max(a, glm::max(b, c)))), 0, size);
            for (int y = low.y; y < high.y; ++y)
                for (int x = low.x; x < high.x; ++x) {
                    const vec2 p(x + 0.5f, y + 0.5f);
                    vec3 share{(b.x - p.x) * (c.y - p.y) - (b.y - p.y) * (c.x - p.x),
                               (c.x - p.x) * (a.y - p.y) - (c.y - p.y) * (a.x - p.x),
                               (a.x - p.x) * (b.y - p.y) - (a.y - p.y) * (b.x - p.x)};
                    // Dividing by the signed area makes the shares positive inside the triangle
                    // for both directions of winding.
                    share /= area;
                    if (share.x < 0 || share.y < 0 || share.z < 0) continue;
                    // One over the distance changes evenly across the picture, the distance itself
                    // doesn't. Halfway between corners at distances 1 and 3 the result is 1.5
                    // rather than 2, and the nearer corner weighs 0.75.
                    share *= vec3(corners[0].z, corners[1].z, corners[2].z);
                    const float distance = 1 / (share.x + share.y + share.z);
                    const size_t pixel = size_t(y) * size + x;
                    if (distance >= depth[pixel]) continue;
                    Point mixed{};
                    for (int i = 0; i < 3; ++i) {
                        const Point& corner = points[triangle[i]];
                        const float weight = share[i] * distance;
                        mixed.position += corner.position * weight;
                        mixed.normal += corner.normal * weight;
                        mixed.colour += corner.colour * weight;
                        mixed.texture += corner.texture * weight;
                    }
                    mixed.normal = glm::normalize(mixed.normal);
                    const vec4 colour = colourOf(mixed);
                    paint[pixel] =
                        vec4(glm::mix(vec3(paint[pixel]), vec3(colour), colour.a), std::max(paint[pixel].a, colour.a));
                    // Only opaque paint claims the depth, so transparent parts of the face don't
                    // hide anything drawn later.
                    if (colour.a == 1) depth[pixel] = distance;
                }
        }
    }

    Picture Finish() const {
        Picture picture{framing.size, framing.size, std::vector<uint8_t>(size_t(framing.size) * framing.size * 4)};
        for (int y = 0; y < framing.size; ++y)
            for (int x = 0; x < framing.size; ++x) {
                vec3 colour(0);
                float cover = 0;
                for (int i = 0; i < Fineness * Fineness; ++i) {
                    const int fineX = x * Fineness + i % Fineness, fineY = y * Fineness + i / Fineness;
                    const vec4& fine = paint[size_t(fineY) * size_t(size) + size_t(fineX)];
                    // Weighted by alpha, so empty fine pixels don't tint the edge: three red ones
                    // out of nine give pure red with alpha 85.
                    colour += vec3(fine) * fine.a;
                    cover += fine.a;
                }
                // Empty pixels get the colour of the outline, which they border on.
                colour = cover > 0 ? colour / cover : vec3(0.13f, 0.05f, 0.20f);
                uint8_t* pixel = &picture.pixels[(size_t(y) * framing.size + x) * 4];
                for (int c = 0; c < 3; ++c) pixel[c] = uint8_t(std::lround(std::clamp(colour[c], 0.0f, 1.0f) * 255));
                pixel[3] = uint8_t(std::lround(cover / (Fineness * Fineness) * 255));
            }
        return picture;
    }

private:
    static constexpr int Fineness = 3;  // each pixel is the mean of 3 by 3
    // A reference, so the framing must outlive the easel.
    const Framing& framing;
    // Must stay above `paint` and `depth`: members are initialised in this order, and both use it.
    const int size;
    const glm::mat4 view;
    std::vector<vec4> paint;
    std::vector<float> depth;
};

}  // namespace

Framing FrameHead(const Sitter& sitter, const BonePose& pose, int size) {
    constexpr float margin = 1.04f, usual = 0.19f;  // half the picture, as a share of the distance
    const vec3 neck(WorldMatrices(pose)[int(Bone::Head)][3]), toEye(0.75f, 0.12f, 3.2f);
    vec3 target = neck + vec3(0, 0.30f, 0);
    const glm::mat4 view = glm::lookAt(target + toEye, target, vec3(0, 1, 0));
    // These are slopes as seen from the eye. The usual value is the least, so heads of ordinary
    // size are all framed alike, and only what reaches farther widens the picture.
    float top = usual, side = usual;
    for (const Point& point : Skin(sitter.body, SkinMatrices(sitter, pose))) {
        if (point.position.y < neck.y) continue;
        const vec3 seen(view * vec4(point.position, 1));
        top = std::max(top, seen.y / -seen.z * margin);
        side = std::max(side, std::abs(seen.x) / -seen.z * margin);
    }
    // Half the room for a tall hat comes from below.
    const float lift = (top - usual) / 2;
    // With a top of 0.27 the lift is 0.04 and the half height 0.23, so the picture reaches from
    // 0.19 below the first target to 0.27 above it.
    target.y += lift * glm::length(toEye);
    return {target + toEye, target, glm::degrees(2 * std::atan(std::max(usual + lift, side))), size};
}

Framing FrameWhole(const Sitter& sitter, const BonePose& pose, glm::vec3 direction, int size) {
    constexpr float distance = 8, margin = 1.08f;
    // Turns the character so that its extent can be measured as the camera sees it. The direction
    // must be neither zero nor straight up or down, as lookAt needs an upward direction across it.
    const glm::mat4 turn = glm::lookAt(direction, vec3(0), vec3(0, 1, 0));
    vec3 low(1e3f), high(-1e3f);
    for (const Point& point : Skin(sitter.body, SkinMatrices(sitter, pose))) {
        const vec3 seen(turn * vec4(point.position, 1));
        low = glm::min(low, seen);
        high = glm::max(high, seen);
    }
    const vec3 middle(glm::inverse(turn) * vec4((low + high) * 0.5f, 1));
    // The picture is square, so the larger side decides. A height of 1.6 becomes 1.728 with the
    // margin, which at distance 8 needs about 12.3 degrees.
    const float extent = std::max(high.x - low.x, high.y - low.y) * margin;
    return {middle + glm::normalize(direction) * distance, middle, glm::degrees(2 * std::atan(extent / 2 / distance)),
            size};
}

Picture DrawCharacter(const Sitter& sitter, const BonePose& pose, std::string_view expression, const Framing& framing) {
    const BoneMatrices matrices = SkinMatrices(sitter, pose);
    const std::vector<Point> body = Skin(sitter.body, matrices);
    std::vector<Point> shell = body, face = Skin(sitter.face, matrices);

    Easel easel(framing);
    // The outline is the far side of a slightly larger body, pushed away from the eye so that small folds lose theirs.
    for (Point& point : shell)
        point.position += point.normal * easel.OutlineWidth(point.position) - easel.ToEye(point.position) * 0.025f;
    // Only the far side of the shell is drawn; its near side would cover the body. The body, drawn
    // next, lies in front of it and leaves just the rim visible.
    easel.Draw(shell, sitter.body.triangles, Easel::Side::Back, [](const Point& point) {
        return vec4(glm::mix(vec3(0.13f, 0.05f, 0.20f), point.colour * point.colour * 0.45f, 0.45f), 1);
    });
    easel.Draw(body, sitter.body.triangles, Easel::Side::Front, [&](const Point& point) {
        return vec4(Shade(point.colour, point.normal, easel.ToEye(point.position), 1), 1);
    });

    // The order of the names must match the cells of the sheet, row by row. With four columns,
    // number 5 would be column 1 of row 1.
    const int cell = int(std::ranges::find(ExpressionNames, expression) - ExpressionNames.begin());
    const int column = cell % FaceColumns, row = cell / FaceColumns;
    const vec2 shift{float(column) / FaceColumns, float(row) / FaceRows};
    // Moves the patch towards the eye, so that the reduced body, whose flat triangles differ from
    // the true surface, doesn't poke through.
    for (Point& point : face) point.position += easel.ToEye(point.position) * 0.012f;
    easel.Draw(face, sitter.face.triangles, Easel::Side::Front, [&](const Point& point) {
        const vec4 paint = Sample(sitter.expressions, point.texture + shift);
        return vec4(Shade(vec3(paint), point.normal, easel.ToEye(point.position), 0.2f), paint.a);
    });
    return easel.Finish();
}

}  // namespace tovrik
