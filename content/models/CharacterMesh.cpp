#include "CharacterMesh.h"

#include <algorithm>

#include "FacePainter.h"
#include "MeshReduction.h"
#include "SurfaceExtraction.h"

namespace tovrik {

static glm::vec3 LinearColour(uint32_t colour) {
    const glm::vec3 srgb = glm::vec3((colour >> 16) & 255, (colour >> 8) & 255, colour & 255) / 255.0f;
    return glm::pow(srgb, glm::vec3(2.2f));
}

// How strongly every bone holds a point. Every block pulls towards its bone, and the pull fades quickly with the
// distance.
using BoneShares = std::array<float, BoneCount>;

static BoneShares GetBoneShares(const Layer& layer, glm::vec3 point) {
    constexpr float fade = 0.022f;
    std::vector<float> distances;
    float nearest = 1e3f;
    for (const Shape& shape : layer.shapes) {
        // A leg must not hold on to the other one.
        const bool counts = shape.operation == Operation::Add && SideOf(shape.bone) * point.x >= 0;
        distances.push_back(counts ? Distance(shape, point) : 1e3f);
        nearest = std::min(nearest, distances.back());
    }
    BoneShares shares{};
    float sum = 0;
    for (size_t i = 0; i < distances.size(); ++i) {
        const Shape& shape = layer.shapes[i];
        const float strength = std::exp((nearest - distances[i]) / fade);
        if (strength < 0.01f) continue;
        sum += strength;
        float passedOn = 0;
        if (shape.endBone != Bone::None) {
            const glm::vec3 axis = shape.end - shape.start;
            passedOn = glm::smoothstep(0.0f, 1.0f, glm::dot(point - shape.start, axis) / glm::dot(axis, axis));
            shares[int(shape.endBone)] += strength * passedOn;
        }
        shares[int(shape.bone)] += strength * (1 - passedOn);
    }
    for (float& share : shares) share /= sum;
    return shares;
}

static void AssignWeights(const Layer& layer, SkinnedVertex& vertex) {
    BoneShares shares = GetBoneShares(layer, vertex.position);
    float sum = 0;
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

// Whether other layers cover a point in every pose. A thin cover is enough where both layers move alike.
static bool IsHidden(const std::vector<Layer>& layers, size_t ownLayer, glm::vec3 point) {
    constexpr float thin = 0.010f, thick = 0.045f;
    for (size_t i = 0; i < layers.size(); ++i) {
        const float depth = i == ownLayer ? 0 : -Distance(layers[i], point);
        if (depth < thin) continue;
        if (depth > thick) return true;
        const BoneShares own = GetBoneShares(layers[ownLayer], point), cover = GetBoneShares(layers[i], point);
        float difference = 0;
        for (int bone = 0; bone < BoneCount; ++bone) difference += std::abs(own[bone] - cover[bone]);
        if (difference < 0.2f) return true;
    }
    return false;
}

// Tips are tiny, but they shape the silhouette.
static bool IsTip(const Layer& layer, glm::vec3 point) {
    for (const Shape& shape : layer.shapes)
        if (shape.kind == ShapeKind::RoundCone && shape.radii.y < 0.03f &&
            glm::distance(point, shape.end) < shape.radii.y + layer.thickness + 0.02f)
            return true;
    return false;
}

// Clothes are shaded as if they were not cut, otherwise the rounded hems throw dark smears over the cloth.
static glm::vec3 GetNormal(const Layer& layer, const Layer& uncut, glm::vec3 point) {
    const bool onCut = std::abs(Distance(uncut, point)) > 0.008f;
    return glm::normalize(Gradient(onCut ? layer : uncut, point));
}

Sculpture::Sculpture(const std::vector<Layer>& layers) : layers(layers) {
    constexpr float cellSize = 0.013f;
    for (size_t i = 0; i < layers.size(); ++i) ExtractSurface(layers[i], uint16_t(i), cellSize, dense);

    importance.resize(dense.positions.size());
    for (size_t i = 0; i < importance.size(); ++i) {
        const uint16_t layer = dense.layers[i];
        // The number of triangles grows with the cube root of the importance.
        importance[i] = IsHidden(layers, layer, dense.positions[i]) ? 0.005f : std::pow(layers[layer].detail, 3.0f);
        if (importance[i] > 0.1f && IsTip(layers[layer], dense.positions[i])) importance[i] *= 15;
    }
}

SkinnedMesh Sculpture::Reduce(size_t wantedTriangles) const {
    // Triangles inside other layers are dropped after the reduction, so the wanted number is approached in steps.
    TriangleMesh reduced;
    size_t aim = wantedTriangles * 5 / 4;
    for (int attempt = 0; attempt < 3; ++attempt) {
        reduced = dense;
        ReduceMesh(reduced, aim, importance);
        for (size_t i = 0; i < reduced.positions.size(); ++i)
            reduced.positions[i] = ProjectToSurface(layers[reduced.layers[i]], reduced.positions[i]);
        std::vector<bool> hidden(reduced.positions.size());
        for (size_t i = 0; i < hidden.size(); ++i)
            hidden[i] = IsHidden(layers, reduced.layers[i], reduced.positions[i]);
        std::erase_if(reduced.triangles,
                      [&](const Triangle& t) { return hidden[t[0]] && hidden[t[1]] && hidden[t[2]]; });
        if (std::abs(double(reduced.triangles.size()) / wantedTriangles - 1) < 0.02) break;
        aim = aim * wantedTriangles / reduced.triangles.size();
    }

    std::vector<Layer> uncutLayers = layers;
    for (Layer& layer : uncutLayers)
        std::erase_if(layer.shapes, [](const Shape& shape) { return shape.operation != Operation::Add; });

    SkinnedMesh mesh;
    std::vector<int> newIndex(reduced.positions.size(), -1);
    for (Triangle triangle : reduced.triangles) {
        for (uint32_t& index : triangle) {
            if (newIndex[index] < 0) {
                newIndex[index] = int(mesh.vertices.size());
                const Layer& layer = layers[reduced.layers[index]];
                SkinnedVertex vertex;
                vertex.position = reduced.positions[index];
                vertex.normal = GetNormal(layer, uncutLayers[reduced.layers[index]], vertex.position);
                vertex.colour = LinearColour(layer.colour);
                AssignWeights(layer, vertex);
                mesh.vertices.push_back(vertex);
            }
            index = uint32_t(newIndex[index]);
        }
        mesh.triangles.push_back(triangle);
    }
    return mesh;
}

SkinnedMesh BuildFace(const CharacterDesign& design) {
    constexpr int cells = 10;
    constexpr float height = 0.006f;
    const glm::vec3 centre = BuildSkeleton(design.plan)[Bone::Head] + design.faceCentre;
    auto nearestLayer = [&](glm::vec3 point) {
        const Layer* nearest = nullptr;
        for (const Layer& layer : design.layers)
            if (layer.carriesFace && (!nearest || Distance(layer, point) < Distance(*nearest, point))) nearest = &layer;
        return nearest;
    };

    SkinnedMesh mesh;
    for (int row = 0; row <= cells; ++row)
        for (int column = 0; column <= cells; ++column) {
            // The picture is wrapped around the head so that lengths from its middle stay true.
            const glm::vec2 place = glm::vec2(column, row) / float(cells) * 2.0f - 1.0f;
            const float radius = std::max(glm::length(place), 1e-5f), angle = radius * glm::radians(design.faceAngle);
            const glm::vec3 direction{glm::vec2(place / radius) * glm::sin(angle), glm::cos(angle)};
            float reach = 0.6f;
            for (int step = 0; step < 60; ++step) {
                const glm::vec3 point = centre + direction * reach;
                reach -= Distance(*nearestLayer(point), point) * 0.8f;
            }
            SkinnedVertex vertex;
            vertex.position = centre + direction * reach;
            vertex.normal = glm::normalize(Gradient(*nearestLayer(vertex.position), vertex.position));
            vertex.position += vertex.normal * height;
            vertex.texture = (glm::vec2(place.x, -place.y) * 0.5f + 0.5f) / glm::vec2(FaceColumns, FaceRows);
            vertex.bones[0] = uint8_t(Bone::Head);
            vertex.weights[0] = 1;
            mesh.vertices.push_back(vertex);
        }
    for (uint32_t row = 0; row < cells; ++row)
        for (uint32_t column = 0; column < cells; ++column) {
            const glm::vec2 middle = (glm::vec2(column, row) + 0.5f) / float(cells) * 2.0f - 1.0f;
            if (glm::length(middle) > 1.08f) continue;  // nothing is painted in the corners
            const uint32_t first = row * (cells + 1) + column, above = first + cells + 1;
            mesh.triangles.push_back({first, first + 1, above + 1});
            mesh.triangles.push_back({first, above + 1, above});
        }
    return mesh;
}

}  // namespace tovrik
