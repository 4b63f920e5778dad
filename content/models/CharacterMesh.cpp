/*
 * Turns pieces described by distances into skinned triangle meshes. The constructor of Sculpture
 * extracts one dense surface, divides it into areas and rates how much detail each vertex
 * deserves. Reduce copies that surface, thins it out and lets Finisher add colours, cloth
 * thickness, hems and bone weights, so one sculpture can yield meshes of several sizes. Triangles
 * refer to their look by an index into `areas`, which leads back to the piece and layer. BuildFace
 * works apart from this and wraps a small grid around the head for the painted expressions.
 */
#include "CharacterMesh.h"

#include <algorithm>
#include <map>

#include "AreaBorders.h"
#include "FacePainter.h"
#include "SkinWeights.h"
#include "SurfaceExtraction.h"

namespace tovrik {

static glm::vec3 LinearColour(uint32_t colour) {
    const glm::vec3 srgb = glm::vec3((colour >> 16) & 255, (colour >> 8) & 255, colour & 255) / 255.0f;
    // A power of 2.2 comes close to the sRGB curve: a channel of 0x80, about 0.5, becomes about
    // 0.22.
    return glm::pow(srgb, glm::vec3(2.2f));
}

static void AssignWeights(const Piece& piece, SkinnedVertex& vertex) {
    BoneShares shares = GetBoneShares(piece, vertex.position);
    float sum = 0;
    // Each round takes the strongest share left and clears it, so the weights come out in falling
    // order. Shares of 0.6, 0.3, 0.09 and 0.01 keep the first three, which are then divided by
    // 0.99 to add up to one. This relies on at least one share reaching 0.02.
    for (int i = 0; i < 3; ++i) {
        const auto strongest = std::max_element(shares.begin(), shares.end());
        if (*strongest < 0.02f) break;
        vertex.bones[i] = uint8_t(strongest - shares.begin());
        vertex.weights[i] = *strongest;
        sum += *strongest;
        *strongest = 0;
    }
    for (float& weight : vertex.weights) weight /= sum;
}

// Whether other pieces cover a point in every pose. A thin cover is enough where both move alike.
static bool IsHidden(const std::vector<Piece>& pieces, size_t ownPiece, glm::vec3 point) {
    constexpr float thin = 0.012f, thick = 0.045f;
    for (size_t i = 0; i < pieces.size(); ++i) {
        // The own piece counts as depth zero and is thereby skipped, otherwise it could hide its
        // own surface.
        const float depth = i == ownPiece ? 0 : -Distance(pieces[i], point);
        if (depth < thin) continue;
        if (depth > thick) return true;
        const BoneShares own = GetBoneShares(pieces[ownPiece], point), cover = GetBoneShares(pieces[i], point);
        float difference = 0;
        // Adds up how differently the two pieces follow the bones: 0 when they move as one, 2 when
        // each hangs on a different single bone. Between the two depths, a cover that moves
        // differently might slide off and bare the point.
        for (int bone = 0; bone < BoneCount; ++bone) difference += std::abs(own[bone] - cover[bone]);
        if (difference < 0.2f) return true;
    }
    return false;
}

// Tips are tiny, but they shape the silhouette.
static bool IsTip(const Layer& layer, glm::vec3 point) {
    // Only the end of a cone counts, not its start. With an end radius of 0.01 and a layer without
    // thickness, points within 0.03 of the end belong to the tip.
    for (const Shape& shape : layer.shapes)
        if (shape.kind == ShapeKind::RoundCone && shape.radii.y < 0.03f &&
            glm::distance(point, shape.end) < shape.radii.y + layer.thickness + 0.02f)
            return true;
    return false;
}

// One over the radius, roughly. Small round things need finer triangles than large ones to look as round.
static std::vector<float> CurvaturesOf(const TriangleMesh& mesh) {
    // The cross products are as long as twice their triangle's area, so large triangles weigh
    // more. On a flat spot the length of their sum equals the sum of their lengths, and the
    // curvature is zero. If the ratio drops to 0.98, the bend is about 0.2; divided by an edge
    // length of 0.013 that gives about 15, a radius near 0.065.
    std::vector<glm::vec3> normals(mesh.positions.size());
    std::vector<float> areas(mesh.positions.size()), curvatures(mesh.positions.size());
    auto normalOf = [&](const Triangle& t) {
        return glm::cross(mesh.positions[t[1]] - mesh.positions[t[0]], mesh.positions[t[2]] - mesh.positions[t[0]]);
    };
    for (const Triangle& triangle : mesh.triangles)
        for (uint32_t v : triangle) {
            normals[v] += normalOf(triangle);
            areas[v] += glm::length(normalOf(triangle));
        }
    // Where a surface bends, the directions of its triangles cancel each other out a little.
    for (size_t v = 0; v < curvatures.size(); ++v)
        if (areas[v] > 0)
            curvatures[v] =
                std::sqrt(std::max(1 - glm::length(normals[v]) / areas[v], 0.0f) * 2) / std::sqrt(areas[v] / 6);
    return curvatures;
}

// What looks alike is one area, so that no border divides it.
uint16_t Sculpture::FindArea(const SculptedArea& wanted) {
    // The layer is not compared: layers of one piece with equal colour and thickness share an
    // area, which keeps the layer that came first.
    const auto known = std::ranges::find_if(areas, [&](const SculptedArea& area) {
        return area.piece == wanted.piece && area.colour == wanted.colour && area.thickness == wanted.thickness;
    });
    if (known != areas.end()) return uint16_t(known - areas.begin());
    areas.push_back(wanted);
    return uint16_t(areas.size() - 1);
}

Sculpture::Sculpture(const std::vector<Piece>& pieces) : pieces(pieces) {
    constexpr float cellSize = 0.013f;
    for (size_t p = 0; p < pieces.size(); ++p) {
        const Piece& piece = pieces[p];
        auto areaAt = [&](glm::vec3 point) {
            const Area area = AreaAt(piece, point);
            const Layer& layer = piece[area.layer];
            // A negative patch means the bare layer, which shows its own colour and has no
            // thickness on top.
            const Patch* patch = area.patch < 0 ? nullptr : &layer.patches[size_t(area.patch)];
            return FindArea({p, &layer, patch ? patch->colour : layer.colour, patch ? patch->thickness : 0});
        };
        TriangleMesh surface = ExtractSurface(piece, cellSize);
        CutIntoAreas(surface, areaAt, [&](glm::vec3 point) { return ProjectToSurface(piece, point); });
        // Each surface numbers its vertices from zero, so they are shifted behind those already
        // there: after 1000 vertices, number 5 becomes 1005. The area numbers need no shift,
        // because FindArea uses one list for all pieces.
        const auto first = uint32_t(dense.positions.size());
        for (Triangle& triangle : surface.triangles)
            for (uint32_t& vertex : triangle) vertex += first;
        dense.positions.insert(dense.positions.end(), surface.positions.begin(), surface.positions.end());
        dense.triangles.insert(dense.triangles.end(), surface.triangles.begin(), surface.triangles.end());
        dense.areas.insert(dense.areas.end(), surface.areas.begin(), surface.areas.end());
    }

    needs.resize(dense.positions.size());
    // Curvature raises the importance by its square, within limits: radii above 0.2 count as 0.5,
    // and those below about 0.07 as 4.
    const std::vector<float> curvatures = CurvaturesOf(dense);
    const std::vector<VertexArea> areaOf = AreasOfVertices(dense);
    for (size_t v = 0; v < needs.size(); ++v) {
        // A vertex that no triangle uses has no area, and keeps its default needs.
        if (!areaOf[v].area) continue;
        const SculptedArea& area = *areaOf[v].area;
        const glm::vec3 point = dense.positions[v];
        if (IsHidden(pieces, area.piece, point)) {
            // Covered places stay in the surface but get few triangles: 0.005 compares with at
            // least 0.5 for a visible place whose detail is 1.
            needs[v].importance = 0.005f;
            continue;
        }
        // The number of triangles grows with the cube root of the importance.
        needs[v].importance = std::pow(area.layer->detail, 3.0f) * (IsTip(*area.layer, point) ? 4.0f : 1.0f) *
                              std::clamp(curvatures[v] * curvatures[v] * 0.02f, 0.5f, 4.0f);
        const BoneShares shares = GetBoneShares(pieces[area.piece], point);
        const auto strongest = std::ranges::max_element(shares);
        // Near a joint the shares are divided, so the value rises there: a vertex wholly on one
        // bone gets 0, one shared equally by two gets 0.5. It is set only where SideOf gives a
        // side for the strongest bone.
        if (SideOf(Bone(strongest - shares.begin()))) needs[v].bend = 1 - *strongest;
    }
}

std::vector<Sculpture::VertexArea> Sculpture::AreasOfVertices(const TriangleMesh& mesh) const {
    std::vector<VertexArea> result(mesh.positions.size());
    for (size_t t = 0; t < mesh.triangles.size(); ++t)
        for (uint32_t v : mesh.triangles[t]) {
            const SculptedArea* area = &areas[mesh.areas[t]];
            // Compares with the area left by the previous triangle, so this must come before the
            // next line. Comparing pointers is enough, since FindArea keeps a single entry for
            // each look.
            result[v].isOnBorder |= result[v].area && result[v].area != area;
            result[v].area = area;
        }
    return result;
}

namespace {
// Gives a reduced surface its colours, garments and bones.
class Finisher {
public:
    Finisher(const std::vector<Piece>& pieces, const std::vector<SculptedArea>& areas, const TriangleMesh& surface)
        : pieces(pieces), areas(areas), surface(surface) {}

    SkinnedMesh Run() {
        for (size_t t = 0; t < surface.triangles.size(); ++t) {
            Triangle triangle = surface.triangles[t];
            // Triangles of one area share their vertices, while neighbours across a border get
            // separate ones. Colours therefore change sharply instead of blending over a triangle.
            for (uint32_t& vertex : triangle) vertex = VertexFor({vertex, surface.areas[t]});
            mesh.triangles.push_back(triangle);
        }
        AddHems();
        // The mesh is moved out, so a Finisher can run only once.
        return std::move(mesh);
    }

private:
    // Where areas meet, each has a vertex of its own; a garment has another one below its hem.
    struct Corner {
        uint32_t place;
        uint16_t area;
        // Negative marks an ordinary vertex. Zero can't serve for that, because it is the
        // thickness of bare skin under a hem.
        float hemOver = -1;  // the thickness of what lies there
        auto operator<=>(const Corner&) const = default;
    };

    uint32_t VertexFor(const Corner& corner) {
        // The new number is stored before its vertex exists; it is right because exactly one
        // vertex is added before the function returns.
        const auto [entry, isNew] = vertices.try_emplace(corner, uint32_t(mesh.vertices.size()));
        if (!isNew) return entry->second;
        const SculptedArea& area = areas[corner.area];
        const Piece& piece = pieces[area.piece];
        SkinnedVertex vertex;
        vertex.position = surface.positions[corner.place];
        vertex.normal = SoftNormal(piece, *area.layer, vertex.position);
        vertex.colour = LinearColour(area.colour);
        // Weights and normal are taken on the bare surface, before the vertex is pushed out. Both
        // ends of a hem thus follow the same bones and stay together when the body moves.
        AssignWeights(piece, vertex);
        vertex.position += vertex.normal * (corner.hemOver < 0 ? area.thickness : corner.hemOver);
        mesh.vertices.push_back(vertex);
        return entry->second;
    }

    // A strip leads from the edge of a garment down to what lies below.
    void AddHems() {
        // Keyed by directed edges. Neighbouring triangles run along their common edge in opposite
        // directions, so looking up {b, a} finds the area on the other side of {a, b}.
        std::map<std::pair<uint32_t, uint32_t>, uint16_t> areaBeside;
        for (size_t t = 0; t < surface.triangles.size(); ++t)
            for (int i = 0; i < 3; ++i)
                areaBeside[{surface.triangles[t][i], surface.triangles[t][(i + 1) % 3]}] = surface.areas[t];
        std::map<uint32_t, glm::vec3> outwards;
        for (const auto& [edge, area] : areaBeside) {
            const auto [a, b] = edge;
            const auto other = areaBeside.find({b, a});
            if (other == areaBeside.end()) continue;
            const float below = areas[other->second].thickness;
            // Only the thicker side builds the strip, so a border gets one strip and not two, and
            // none where both sides are equally thick.
            if (areas[area].thickness <= below) continue;
            // A shirt of 0.007 above bare skin gets its top vertices 0.007 out and its bottom ones
            // on the skin, all in the colour of the shirt.
            const uint32_t top[2] = {VertexFor({a, area}), VertexFor({b, area})},
                           bottom[2] = {VertexFor({a, area, below}), VertexFor({b, area, below})};
            mesh.triangles.push_back({top[1], top[0], bottom[0]});
            mesh.triangles.push_back({top[1], bottom[0], bottom[1]});
            const glm::vec3 along = surface.positions[b] - surface.positions[a];
            // This product points away from the garment, along the surface. Summing it over the
            // edges that meet in a vertex gives the lower rim a smooth direction, which is then
            // mixed with the surface normal.
            for (int i = 0; i < 2; ++i) outwards[bottom[i]] += glm::cross(along, mesh.vertices[top[i]].normal);
        }
        for (const auto& [vertex, outward] : outwards)
            if (glm::length(outward) > 1e-6f)
                mesh.vertices[vertex].normal = glm::normalize(mesh.vertices[vertex].normal + glm::normalize(outward));
    }

    const std::vector<Piece>& pieces;
    const std::vector<SculptedArea>& areas;
    const TriangleMesh& surface;
    SkinnedMesh mesh;
    std::map<Corner, uint32_t> vertices;
};
}  // namespace

SkinnedMesh Sculpture::Reduce(size_t wantedTriangles) const {
    // Triangles inside other pieces are dropped after the reduction, so the wanted number is approached in steps.
    SkinnedMesh mesh;
    size_t aim = wantedTriangles * 5 / 4;
    for (int attempt = 0; attempt < 3; ++attempt) {
        // Each attempt starts again from full detail, so losses don't pile up.
        TriangleMesh reduced = dense;
        ReduceMesh(reduced, aim, needs);
        const std::vector<VertexArea> areaOf = AreasOfVertices(reduced);
        std::vector<bool> isHidden(reduced.positions.size());
        for (size_t v = 0; v < isHidden.size(); ++v) {
            glm::vec3& position = reduced.positions[v];
            const size_t piece = areaOf[v].area->piece;
            // Reduction may leave vertices beside the true surface, so they are put back on it.
            // Those on a border keep the place the reduction gave them.
            if (!areaOf[v].isOnBorder) position = ProjectToSurface(pieces[piece], position);
            isHidden[v] = IsHidden(pieces, piece, position);
        }
        // All positions are kept, so the triangles' indices remain valid. Those no longer used
        // vanish in Finisher, which makes vertices only for the corners of triangles.
        TriangleMesh visible{.positions = std::move(reduced.positions)};
        for (size_t t = 0; t < reduced.triangles.size(); ++t) {
            const Triangle& triangle = reduced.triangles[t];
            // A triangle with even one visible corner stays, so that no gap opens where pieces
            // meet.
            if (isHidden[triangle[0]] && isHidden[triangle[1]] && isHidden[triangle[2]]) continue;
            visible.triangles.push_back(triangle);
            visible.areas.push_back(reduced.areas[t]);
        }
        mesh = Finisher(pieces, areas, visible).Run();
        if (std::abs(double(mesh.triangles.size()) / double(wantedTriangles) - 1) < 0.02) break;
        // Corrects the aim by the error of this attempt: if 4000 are wanted and an aim of 5000
        // gave 3200, the next aim is 6250. The third result is returned even if it is still off by
        // more than 2 %.
        aim = aim * wantedTriangles / mesh.triangles.size();
    }
    return mesh;
}

SkinnedMesh BuildFace(const CharacterDesign& design) {
    constexpr int cells = 10;
    constexpr float height = 0.006f;
    const glm::vec3 centre = BuildSkeleton(design.plan)[Bone::Head] + design.faceCentre;
    Piece skin;
    // Layers without the flag are left out, so that they don't push the face patch away from the
    // skin.
    for (const Piece& piece : design.pieces) std::ranges::copy_if(piece, std::back_inserter(skin), &Layer::carriesFace);

    SkinnedMesh mesh;
    for (int row = 0; row <= cells; ++row)
        for (int column = 0; column <= cells; ++column) {
            // The picture is wrapped around the head so that lengths from its middle stay true.
            const glm::vec2 place = glm::vec2(column, row) / float(cells) * 2.0f - 1.0f;
            // The distance from the middle becomes an angle: with a face angle of 50 degrees, the
            // place (0.5, 0) looks 25 degrees to the side. The lower limit avoids dividing by zero
            // at the middle vertex.
            const float radius = std::max(glm::length(place), 1e-5f), angle = radius * glm::radians(design.faceAngle);
            const glm::vec3 direction{glm::vec2(place / radius) * glm::sin(angle), glm::cos(angle)};
            // Starts well away from the centre and walks in by most of the remaining distance. A
            // step too far makes the distance negative, which moves the point out again.
            float reach = 0.6f;
            for (int step = 0; step < 60; ++step) {
                const glm::vec3 point = centre + direction * reach;
                reach -= Distance(skin, point) * 0.8f;
            }
            SkinnedVertex vertex;
            vertex.position = centre + direction * reach;
            vertex.normal = glm::normalize(Gradient(skin, vertex.position));
            vertex.position += vertex.normal * height;
            // Covers only the first cell of the sheet of expressions, with y turned downwards;
            // DrawCharacter adds a shift to reach the others.
            vertex.texture = (glm::vec2(place.x, -place.y) * 0.5f + 0.5f) / glm::vec2(FaceColumns, FaceRows);
            vertex.bones[0] = uint8_t(Bone::Head);
            vertex.weights[0] = 1;
            mesh.vertices.push_back(vertex);
        }
    for (uint32_t row = 0; row < cells; ++row)
        for (uint32_t column = 0; column < cells; ++column) {
            const glm::vec2 middle = (glm::vec2(column, row) + 0.5f) / float(cells) * 2.0f - 1.0f;
            if (glm::length(middle) > 1.08f) continue;  // nothing is painted in the corners
            // A row has 11 vertices, one more than its cells: row 2, column 3 starts at vertex 25,
            // and the vertex above it is 36.
            const uint32_t first = row * (cells + 1) + column, above = first + cells + 1;
            mesh.triangles.push_back({first, first + 1, above + 1});
            mesh.triangles.push_back({first, above + 1, above});
        }
    return mesh;
}

}  // namespace tovrik
