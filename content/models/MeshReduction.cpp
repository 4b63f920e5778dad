#include "MeshReduction.h"

#include <algorithm>
#include <queue>

namespace tovrik {

namespace {
// The sum of squared distances to planes, as a symmetric 4x4 matrix.
struct Quadric {
    double m[10] = {};
    static Quadric FromPlane(glm::dvec3 normal, double offset, double weight) {
        const double p[4] = {normal.x, normal.y, normal.z, offset};
        Quadric quadric;
        for (int i = 0, k = 0; i < 4; ++i)
            for (int j = i; j < 4; ++j) quadric.m[k++] = p[i] * p[j] * weight;
        return quadric;
    }
    Quadric& operator+=(const Quadric& other) {
        for (int i = 0; i < 10; ++i) m[i] += other.m[i];
        return *this;
    }
    double Error(glm::dvec3 v) const {
        return m[0] * v.x * v.x + m[4] * v.y * v.y + m[7] * v.z * v.z + m[9] +
               2 * (m[1] * v.x * v.y + m[2] * v.x * v.z + m[3] * v.x + m[5] * v.y * v.z + m[6] * v.y + m[8] * v.z);
    }
    glm::dvec3 BestPoint(glm::dvec3 fallback) const {
        const glm::dmat3 a{m[0], m[1], m[2], m[1], m[4], m[5], m[2], m[5], m[7]};
        const double determinant = glm::determinant(a);
        const double scale = m[0] + m[4] + m[7];
        if (std::abs(determinant) < 1e-4 * scale * scale * scale) return fallback;
        return -(glm::inverse(a) * glm::dvec3(m[3], m[6], m[8]));
    }
};

struct Collapse {
    double cost;
    uint32_t a, b;
    uint32_t stampA, stampB;
    glm::vec3 target;
    bool operator<(const Collapse& other) const { return cost > other.cost; }
};

class Reducer {
public:
    Reducer(TriangleMesh& mesh, std::vector<VertexNeeds> needsOfAll)
        : mesh(mesh),
          needs(std::move(needsOfAll)),
          places(mesh.positions.size()),
          quadrics(mesh.positions.size()),
          stamps(mesh.positions.size()),
          trianglesOf(mesh.positions.size()) {
        for (uint32_t t = 0; t < mesh.triangles.size(); ++t) {
            const Triangle& triangle = mesh.triangles[t];
            const glm::dvec3 a = mesh.positions[triangle[0]];
            const glm::dvec3 cross =
                glm::cross(glm::dvec3(mesh.positions[triangle[1]]) - a, glm::dvec3(mesh.positions[triangle[2]]) - a);
            const double area = glm::length(cross);
            for (uint32_t v : triangle) trianglesOf[v].push_back(t);
            if (area < 1e-14) continue;
            const glm::dvec3 normal = cross / area;
            const double weight = area * needs[triangle[0]].importance;
            for (uint32_t v : triangle) quadrics[v] += Quadric::FromPlane(normal, -glm::dot(normal, a), weight);
        }
        FindBorders();
        for (const Triangle& triangle : mesh.triangles)
            for (int i = 0; i < 3; ++i)
                if (triangle[i] < triangle[(i + 1) % 3]) Push(triangle[i], triangle[(i + 1) % 3]);
    }

    void Run(size_t wanted) {
        size_t left = mesh.triangles.size();
        while (left > wanted && !queue.empty()) {
            const Collapse next = queue.top();
            queue.pop();
            if (stamps[next.a] != next.stampA || stamps[next.b] != next.stampB) continue;
            if (CommonNeighbours(next.a, next.b) != 2 || Flips(next.a, next.b, next.target) ||
                Flips(next.b, next.a, next.target))
                continue;
            left -= Apply(next);
        }
        Compact();
    }

private:
    static constexpr uint32_t Dead = UINT32_MAX;
    enum class Place : uint8_t { Within, Border, Corner };  // of an area; at a corner more than two meet

    bool IsBorder(uint32_t a, uint32_t b) const {
        int area = -1;
        for (uint32_t t : trianglesOf[a]) {
            const Triangle& triangle = mesh.triangles[t];
            if (std::find(triangle.begin(), triangle.end(), b) == triangle.end()) continue;
            if (area >= 0 && area != mesh.areas[t]) return true;
            area = mesh.areas[t];
        }
        return false;
    }

    // Planes that stand on the borders hold their course.
    void FindBorders() {
        std::vector<int> borders(mesh.positions.size());
        for (uint32_t t = 0; t < mesh.triangles.size(); ++t)
            for (int i = 0; i < 3; ++i) {
                const Triangle& triangle = mesh.triangles[t];
                const uint32_t a = triangle[i], b = triangle[(i + 1) % 3];
                if (!IsBorder(a, b)) continue;
                ++borders[a];  // twice for every edge, once from either side
                ++borders[b];
                const glm::dvec3 start = mesh.positions[a], along = glm::dvec3(mesh.positions[b]) - start,
                                 up = glm::cross(along, glm::dvec3(mesh.positions[triangle[(i + 2) % 3]]) - start),
                                 across = glm::cross(along, up);
                const double size = glm::length(across);
                if (size < 1e-14) continue;
                const double weight = 12 * glm::dot(along, along) * needs[a].importance;
                const Quadric wall = Quadric::FromPlane(across / size, -glm::dot(across / size, start), weight);
                quadrics[a] += wall;
                quadrics[b] += wall;
            }
        for (size_t v = 0; v < places.size(); ++v)
            places[v] = borders[v] == 0 ? Place::Within : borders[v] == 4 ? Place::Border : Place::Corner;
    }

    void Push(uint32_t a, uint32_t b) {
        if (places[a] < places[b]) std::swap(a, b);
        if (places[b] != Place::Within && (places[b] == Place::Corner || !IsBorder(a, b))) return;
        Quadric sum = quadrics[a];
        sum += quadrics[b];
        const glm::dvec3 pa = mesh.positions[a], pb = mesh.positions[b];
        const glm::dvec3 middle = (pa + pb) * 0.5;
        const double length = glm::distance(pa, pb);
        glm::dvec3 target = pa;
        if (places[a] == Place::Within) {
            target = sum.BestPoint(middle);
            if (glm::distance(target, middle) > length) target = middle;
        } else if (places[a] == places[b] && sum.Error(pb) < sum.Error(pa)) {
            target = pb;
        }
        // A little length in the cost keeps the triangles of flat regions well shaped.
        const double bend = std::max(needs[a].bend, needs[b].bend), importance = needs[a].importance;
        const double cost =
            std::max(sum.Error(target), 0.0) + (2e-5 + 5e-3 * bend) * importance * length * length * length * length;
        queue.push({cost, a, b, stamps[a], stamps[b], glm::vec3(target)});
    }

    std::vector<uint32_t> NeighboursOf(uint32_t v) const {
        std::vector<uint32_t> result;
        for (uint32_t t : trianglesOf[v])
            for (uint32_t other : mesh.triangles[t])
                if (other != v) result.push_back(other);
        std::sort(result.begin(), result.end());
        result.erase(std::unique(result.begin(), result.end()), result.end());
        return result;
    }

    // Exactly two common neighbours mean that the surface stays closed and without folds.
    size_t CommonNeighbours(uint32_t a, uint32_t b) const {
        const auto na = NeighboursOf(a), nb = NeighboursOf(b);
        std::vector<uint32_t> common;
        std::set_intersection(na.begin(), na.end(), nb.begin(), nb.end(), std::back_inserter(common));
        return common.size();
    }

    bool Flips(uint32_t moved, uint32_t partner, glm::vec3 target) const {
        for (uint32_t t : trianglesOf[moved]) {
            const Triangle& triangle = mesh.triangles[t];
            if (std::find(triangle.begin(), triangle.end(), partner) != triangle.end()) continue;
            glm::vec3 before[3], after[3];
            for (int i = 0; i < 3; ++i) {
                before[i] = mesh.positions[triangle[i]];
                after[i] = triangle[i] == moved ? target : before[i];
            }
            const glm::vec3 n0 = glm::cross(before[1] - before[0], before[2] - before[0]);
            const glm::vec3 n1 = glm::cross(after[1] - after[0], after[2] - after[0]);
            if (glm::dot(n0, n1) < 0.35f * glm::length(n0) * glm::length(n1)) return true;
        }
        return false;
    }

    size_t Apply(const Collapse& collapse) {
        const uint32_t kept = collapse.a, gone = collapse.b;
        mesh.positions[kept] = collapse.target;
        quadrics[kept] += quadrics[gone];
        size_t removed = 0;
        for (uint32_t t : trianglesOf[gone]) {
            Triangle& triangle = mesh.triangles[t];
            if (std::find(triangle.begin(), triangle.end(), kept) != triangle.end()) {
                for (uint32_t v : triangle)
                    if (v != gone) std::erase(trianglesOf[v], t);
                triangle = {Dead, Dead, Dead};
                ++removed;
            } else {
                std::replace(triangle.begin(), triangle.end(), gone, kept);
                trianglesOf[kept].push_back(t);
            }
        }
        trianglesOf[gone].clear();
        ++stamps[gone];
        ++stamps[kept];
        for (uint32_t neighbour : NeighboursOf(kept)) Push(kept, neighbour);
        return removed;
    }

    void Compact() {
        std::vector<uint32_t> newIndex(mesh.positions.size(), Dead);
        TriangleMesh result;
        for (size_t t = 0; t < mesh.triangles.size(); ++t) {
            const Triangle& triangle = mesh.triangles[t];
            if (triangle[0] == Dead) continue;
            Triangle renamed;
            for (int i = 0; i < 3; ++i) {
                uint32_t& index = newIndex[triangle[i]];
                if (index == Dead) {
                    index = uint32_t(result.positions.size());
                    result.positions.push_back(mesh.positions[triangle[i]]);
                }
                renamed[i] = index;
            }
            result.triangles.push_back(renamed);
            result.areas.push_back(mesh.areas[t]);
        }
        mesh = std::move(result);
    }

    TriangleMesh& mesh;
    std::vector<VertexNeeds> needs;
    std::vector<Place> places;
    std::vector<Quadric> quadrics;
    std::vector<uint32_t> stamps;
    std::vector<std::vector<uint32_t>> trianglesOf;
    std::priority_queue<Collapse> queue;
};
}  // namespace

void ReduceMesh(TriangleMesh& mesh, size_t wantedTriangles, std::vector<VertexNeeds> needs) {
    Reducer(mesh, std::move(needs)).Run(wantedTriangles);
}

}  // namespace tovrik
