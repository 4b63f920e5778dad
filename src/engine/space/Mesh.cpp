#include "engine/space/Mesh.h"

namespace tovrik {

void Bounds::Add(Vec3 p) {
    min = {std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)};
    max = {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)};
}

void Bounds::Add(const Bounds& other) {
    if (other.IsEmpty()) return;
    Add(other.min);
    Add(other.max);
}

Bounds Bounds::In(const Frame3D& frame) const {
    if (IsEmpty()) return {};
    const Vec3 centre = frame.Out(Centre()), half = Size() * 0.5f;
    auto reach = [half](float x, float y, float z) {
        return std::abs(x) * half.x + std::abs(y) * half.y + std::abs(z) * half.z;
    };
    const Vec3 all{reach(frame.x.x, frame.y.x, frame.z.x), reach(frame.x.y, frame.y.y, frame.z.y),
                   reach(frame.x.z, frame.y.z, frame.z.z)};
    return {centre - all, centre + all};
}

namespace {

constexpr int Around = 32, RoundCylinder = 64;  // steps round them: a stage is a cylinder of many metres

class Builder {
public:
    explicit Builder(std::string name) { mesh->name = std::move(name); }

    std::uint32_t Add(Vec3 position, Vec3 normal, Vec2 uv) {
        mesh->vertices.push_back({.position = position, .normal = normal, .uv = uv});
        mesh->bounds.Add(position);
        return std::uint32_t(mesh->vertices.size() - 1);
    }

    // Of a grid with `columns` vertices a row, whose rows go up and whose columns go to the right, seen from its front.
    void Join(std::uint32_t first, int columns, int rows) {
        for (std::uint32_t row = 0; row + 1 < std::uint32_t(rows); ++row)
            for (std::uint32_t column = 0; column + 1 < std::uint32_t(columns); ++column) {
                const std::uint32_t low = first + row * std::uint32_t(columns) + column,
                                    high = low + std::uint32_t(columns);
                mesh->indices.insert(mesh->indices.end(), {low, low + 1, high + 1, low, high + 1, high});
            }
    }

    std::shared_ptr<const Mesh> Finish() {
        mesh->parts.push_back({-1, 0, std::uint32_t(mesh->indices.size())});
        return mesh;
    }

    std::shared_ptr<Mesh> mesh = std::make_shared<Mesh>();
};

// The outward direction after that part of a way round which goes to the right, seen from outside.
Vec3 Outward(float part) {
    const float angle = part * 2 * std::numbers::pi_v<float>;
    return {std::sin(angle), 0, -std::cos(angle)};
}

std::shared_ptr<const Mesh> BuildFlat(const char* name, Vec3 up, Vec3 normal) {
    Builder builder(name);
    for (int row : {0, 1})
        for (int column : {0, 1})
            builder.Add(Vec3::Right * (float(column) - 0.5f) + up * (float(row) - 0.5f), normal,
                        {float(column), float(row)});
    builder.Join(0, 2, 2);
    return builder.Finish();
}

std::shared_ptr<const Mesh> BuildSphere() {
    constexpr int rows = Around / 2 + 1;
    Builder builder("Sphere");
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column <= Around; ++column) {
            const float height = float(row) / (rows - 1), part = float(column) / Around;
            const float angle = (height - 0.5f) * std::numbers::pi_v<float>;
            const Vec3 normal = Outward(part) * std::cos(angle) + Vec3::Up * std::sin(angle);
            builder.Add(normal * 0.5f, normal, {part, height});
        }
    builder.Join(0, Around + 1, rows);
    return builder.Finish();
}

std::shared_ptr<const Mesh> BuildCylinder() {
    Builder builder("Cylinder");
    for (int row : {0, 1})
        for (int column = 0; column <= RoundCylinder; ++column) {
            const float part = float(column) / RoundCylinder;
            builder.Add(Outward(part) * 0.5f + Vec3::Up * (float(row) * 2 - 1), Outward(part), {part, float(row)});
        }
    builder.Join(0, RoundCylinder + 1, 2);
    for (float side : {-1.0f, 1.0f}) {  // the lids
        const std::uint32_t centre = builder.Add(Vec3::Up * side, Vec3::Up * side, {0.5f, 0.5f});
        for (int column = 0; column <= RoundCylinder; ++column) {
            const Vec3 out = Outward(float(column) / RoundCylinder);
            builder.Add(out * 0.5f + Vec3::Up * side, Vec3::Up * side, {out.x * 0.5f + 0.5f, out.z * 0.5f + 0.5f});
        }
        for (std::uint32_t i = 1; i <= RoundCylinder; ++i) {
            const std::uint32_t a = centre + i, b = centre + i + 1;
            builder.mesh->indices.insert(builder.mesh->indices.end(), {centre, side > 0 ? a : b, side > 0 ? b : a});
        }
    }
    return builder.Finish();
}

}  // namespace

std::shared_ptr<const Mesh> Mesh::Sphere() {
    static const auto mesh = BuildSphere();
    return mesh;
}
std::shared_ptr<const Mesh> Mesh::Cylinder() {
    static const auto mesh = BuildCylinder();
    return mesh;
}
std::shared_ptr<const Mesh> Mesh::Plane() {
    static const auto mesh = BuildFlat("Plane", Vec3::Forward, Vec3::Up);
    return mesh;
}
std::shared_ptr<const Mesh> Mesh::Quad() {
    static const auto mesh = BuildFlat("Quad", Vec3::Up, -Vec3::Forward);
    return mesh;
}

}  // namespace tovrik
