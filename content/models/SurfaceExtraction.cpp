#include "SurfaceExtraction.h"

#include <algorithm>

namespace tovrik {

namespace {
struct Box {
    glm::vec3 low{1e3f}, high{-1e3f};
    void Include(glm::vec3 centre, float radius) {
        low = glm::min(low, centre - radius);
        high = glm::max(high, centre + radius);
    }
};

Box BoundsOf(const Piece& piece) {
    Box box;
    for (const Layer& layer : piece)
        for (const Shape& shape : layer.shapes) {
            if (shape.operation != Operation::Add) continue;
            if (shape.kind == ShapeKind::RoundCone) {
                box.Include(shape.start, shape.radii.x + layer.thickness);
                box.Include(shape.end, shape.radii.y + layer.thickness);
            } else if (shape.kind == ShapeKind::Torus) {
                box.Include(shape.start, shape.radii.x + shape.radii.y + layer.thickness);
            } else {
                box.Include(shape.start, std::max({shape.radii.x, shape.radii.y, shape.radii.z}) + layer.thickness);
            }
        }
    return box;
}
}  // namespace

TriangleMesh ExtractSurface(const Piece& piece, float cellSize) {
    TriangleMesh mesh;
    const Box box = BoundsOf(piece);
    const glm::vec3 origin = box.low - cellSize * 3.0f;
    const glm::ivec3 size = glm::ivec3((box.high - origin) / cellSize) + 5;
    auto indexOf = [&](int x, int y, int z) { return (size_t(z) * size.y + y) * size.x + x; };

    std::vector<float> field(size_t(size.x) * size.y * size.z);
    // Far from the surface only the sign matters, so whole blocks share one value there.
    constexpr int block = 4;
    const float reach = cellSize * block * 1.8f;
    for (int z = 0; z < size.z; z += block)
        for (int y = 0; y < size.y; y += block)
            for (int x = 0; x < size.x; x += block) {
                const float middle = Distance(piece, origin + (glm::vec3(x, y, z) + (block - 1) / 2.0f) * cellSize);
                const glm::ivec3 end = glm::min(glm::ivec3(x, y, z) + block, size);
                for (int k = z; k < end.z; ++k)
                    for (int j = y; j < end.y; ++j)
                        for (int i = x; i < end.x; ++i)
                            field[indexOf(i, j, k)] = std::abs(middle) > reach
                                                          ? middle
                                                          : Distance(piece, origin + glm::vec3(i, j, k) * cellSize);
            }

    // Every cell that the surface crosses gets one vertex in the middle of its crossings.
    std::vector<int32_t> vertexOfCell(field.size(), -1);
    for (int z = 0; z + 1 < size.z; ++z)
        for (int y = 0; y + 1 < size.y; ++y)
            for (int x = 0; x + 1 < size.x; ++x) {
                glm::vec3 sum{0};
                int crossings = 0;
                for (int axis = 0; axis < 3; ++axis)
                    for (int corner = 0; corner < 4; ++corner) {
                        glm::ivec3 a{0};
                        a[(axis + 1) % 3] = corner & 1;
                        a[(axis + 2) % 3] = corner >> 1;
                        glm::ivec3 b = a;
                        b[axis] = 1;
                        const float fa = field[indexOf(x + a.x, y + a.y, z + a.z)];
                        const float fb = field[indexOf(x + b.x, y + b.y, z + b.z)];
                        if ((fa < 0) == (fb < 0)) continue;
                        sum += glm::mix(glm::vec3(a), glm::vec3(b), fa / (fa - fb));
                        ++crossings;
                    }
                if (!crossings) continue;
                vertexOfCell[indexOf(x, y, z)] = int32_t(mesh.positions.size());
                const glm::vec3 point = origin + (glm::vec3(x, y, z) + sum / float(crossings)) * cellSize;
                mesh.positions.push_back(ProjectToSurface(piece, point));
            }

    // Every grid edge that the surface crosses joins its four cells to a quad.
    for (int z = 1; z + 1 < size.z; ++z)
        for (int y = 1; y + 1 < size.y; ++y)
            for (int x = 1; x + 1 < size.x; ++x)
                for (int axis = 0; axis < 3; ++axis) {
                    glm::ivec3 next{x, y, z};
                    ++next[axis];
                    const bool inside = field[indexOf(x, y, z)] < 0;
                    if (inside == (field[indexOf(next.x, next.y, next.z)] < 0)) continue;
                    uint32_t quad[4];
                    for (int i = 0; i < 4; ++i) {
                        glm::ivec3 cell{x, y, z};
                        if (i == 1 || i == 2) --cell[(axis + 1) % 3];
                        if (i >= 2) --cell[(axis + 2) % 3];
                        quad[i] = uint32_t(vertexOfCell[indexOf(cell.x, cell.y, cell.z)]);
                    }
                    if (!inside) std::swap(quad[1], quad[3]);
                    mesh.triangles.push_back({quad[0], quad[1], quad[2]});
                    mesh.triangles.push_back({quad[0], quad[2], quad[3]});
                }
    return mesh;
}

}  // namespace tovrik
