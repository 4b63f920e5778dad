#include "AreaBorders.h"

#include <unordered_map>

namespace tovrik {

namespace {
constexpr uint16_t OnBorder = 0xffff;

class Cutter {
public:
    Cutter(TriangleMesh& mesh, const std::function<uint16_t(glm::vec3)>& areaAt,
           const std::function<glm::vec3(glm::vec3)>& projectToSurface)
        : mesh(mesh), areaAt(areaAt), projectToSurface(projectToSurface) {
        for (const glm::vec3& position : mesh.positions) areas.push_back(areaAt(position));
    }

    void Run() {
        MoveNearVertices();
        const std::vector<Triangle> whole = std::move(mesh.triangles);
        mesh.triangles.clear();
        for (const Triangle& triangle : whole) Cut(triangle);
    }

private:
    bool IsCrossed(uint32_t a, uint32_t b) const {
        return areas[a] != areas[b] && areas[a] != OnBorder && areas[b] != OnBorder;
    }

    // Where the way from one vertex to the other leaves the first one's area.
    glm::vec3 FindBorder(uint32_t a, uint32_t b) const {
        glm::vec3 inside = mesh.positions[a], outside = mesh.positions[b];
        for (int i = 0; i < 8; ++i) {
            const glm::vec3 middle = projectToSurface((inside + outside) * 0.5f);
            (areaAt(middle) == areas[a] ? inside : outside) = middle;
        }
        return (inside + outside) * 0.5f;
    }

    // Vertices close to a border move onto it: cuts beside them would leave splinters.
    void MoveNearVertices() {
        constexpr float near = 0.35f;
        struct Move {
            float part = near;
            glm::vec3 place{0};
        };
        std::vector<Move> moves(mesh.positions.size());
        for (const Triangle& triangle : mesh.triangles)
            for (int i = 0; i < 3; ++i) {
                const uint32_t a = triangle[i], b = triangle[(i + 1) % 3];
                if (a > b || !IsCrossed(a, b)) continue;
                const glm::vec3 border = FindBorder(a, b);
                const float fromA = glm::distance(mesh.positions[a], border),
                            fromB = glm::distance(mesh.positions[b], border), part = fromA / (fromA + fromB);
                if (part < moves[a].part) moves[a] = {part, border};
                if (1 - part < moves[b].part) moves[b] = {1 - part, border};
            }
        for (uint32_t v = 0; v < moves.size(); ++v)
            if (moves[v].part < near) {
                mesh.positions[v] = moves[v].place;
                areas[v] = OnBorder;
            }
    }

    uint32_t AddVertex(glm::vec3 position) {
        mesh.positions.push_back(position);
        areas.push_back(OnBorder);
        return uint32_t(mesh.positions.size() - 1);
    }

    uint32_t BorderVertex(uint32_t a, uint32_t b) {
        if (a > b) std::swap(a, b);
        const auto [entry, isNew] = cuts.try_emplace(uint64_t(a) << 32 | b);
        if (isNew) entry->second = AddVertex(FindBorder(a, b));
        return entry->second;
    }

    void Add(const Triangle& triangle, uint16_t area) {
        mesh.triangles.push_back(triangle);
        mesh.areas.push_back(area);
    }

    void Cut(const Triangle& t) {
        int crossed = 0, last = 0;
        for (int i = 0; i < 3; ++i)
            if (IsCrossed(t[i], t[(i + 1) % 3])) {
                ++crossed;
                last = i;
            }
        if (crossed == 0) {
            uint16_t area = OnBorder;
            for (uint32_t v : t)
                if (areas[v] != OnBorder) area = areas[v];
            if (area == OnBorder)
                area = areaAt(
                    projectToSurface((mesh.positions[t[0]] + mesh.positions[t[1]] + mesh.positions[t[2]]) / 3.0f));
            Add(t, area);
        } else if (crossed == 1) {
            const uint32_t a = t[last], b = t[(last + 1) % 3], c = t[(last + 2) % 3], middle = BorderVertex(a, b);
            Add({a, middle, c}, areas[a]);
            Add({middle, b, c}, areas[b]);
        } else if (crossed == 2) {
            int alone = 0;
            while (!IsCrossed(t[alone], t[(alone + 1) % 3]) || !IsCrossed(t[alone], t[(alone + 2) % 3])) ++alone;
            const uint32_t a = t[alone], b = t[(alone + 1) % 3], c = t[(alone + 2) % 3];
            const uint32_t ab = BorderVertex(a, b), ac = BorderVertex(a, c);
            Add({a, ab, ac}, areas[a]);
            Add({ab, b, c}, areas[b]);
            Add({ab, c, ac}, areas[b]);
        } else {
            const uint32_t middle = AddVertex(
                projectToSurface((mesh.positions[t[0]] + mesh.positions[t[1]] + mesh.positions[t[2]]) / 3.0f));
            for (int i = 0; i < 3; ++i) {
                const uint32_t v = t[i];
                Add({v, BorderVertex(v, t[(i + 1) % 3]), middle}, areas[v]);
                Add({v, middle, BorderVertex(t[(i + 2) % 3], v)}, areas[v]);
            }
        }
    }

    TriangleMesh& mesh;
    const std::function<uint16_t(glm::vec3)>& areaAt;
    const std::function<glm::vec3(glm::vec3)>& projectToSurface;
    std::vector<uint16_t> areas;  // of every vertex
    std::unordered_map<uint64_t, uint32_t> cuts;
};
}  // namespace

void CutIntoAreas(TriangleMesh& mesh, const std::function<uint16_t(glm::vec3)>& areaAt,
                  const std::function<glm::vec3(glm::vec3)>& projectToSurface) {
    Cutter(mesh, areaAt, projectToSurface).Run();
}

}  // namespace tovrik
