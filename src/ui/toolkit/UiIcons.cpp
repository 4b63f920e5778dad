#include "ui/toolkit/UiIcons.h"

#include <array>
#include <cmath>
#include <numbers>
#include <unordered_map>
#include <vector>

#include "engine/base/Resources.h"

namespace tovrik {

namespace {

float Length(Vec2 v) { return std::sqrt(v.x * v.x + v.y * v.y); }  // std::hypot takes several times as long

// Of a polygon: how far a point lies on its right, seen from `a` to `b`.
struct Edge {
    Vec2 start, right;
    Edge(Vec2 a, Vec2 b) : start(a) {
        const Vec2 way = b - a;
        if (const float length = Length(way); length >= 0.0001f) right = Vec2{way.y, -way.x} * (1 / length);
    }
    float Distance(Vec2 p) const { return right.x * (p.x - start.x) + right.y * (p.y - start.y); }
};

// How much of each pixel is covered; y points up. Filling shapes unite, erasing ones clear what is there.
class Coverage {
public:
    static constexpr int Side = UiIcons::Side;

    void Disc(Vec2 centre, float radius) {
        Fill([=](Vec2 p) { return radius - Length(p - centre); });
    }
    void Ring(Vec2 centre, float radius, float thickness) {
        Fill([=](Vec2 p) { return thickness / 2 - std::abs(Length(p - centre) - radius + thickness / 2); });
    }
    // The outline of what two discs share.
    void Lens(Vec2 a, Vec2 b, float radius, float thickness) {
        Fill([=](Vec2 p) {
            const float inside = std::min(radius - Length(p - a), radius - Length(p - b));
            return thickness / 2 - std::abs(inside - thickness / 2);
        });
    }
    void Box(float x0, float y0, float x1, float y1, float radius) {
        Fill([=](Vec2 p) { return -Outside(p, {x0, y0}, {x1, y1}, radius); });
    }
    void Frame(float x0, float y0, float x1, float y1, float radius, float thickness) {
        Fill([=](Vec2 p) { return thickness / 2 - std::abs(Outside(p, {x0, y0}, {x1, y1}, radius) + thickness / 2); });
    }
    template <std::size_t N> void Polygon(const std::array<Vec2, N>& corners) {  // convex, whichever way round
        const float winding = Edge(corners[0], corners[1]).Distance(corners[2]) >= 0 ? 1.0f : -1.0f;
        std::vector<Edge> edges;
        for (std::size_t i = 0; i < N; ++i) edges.emplace_back(corners[i], corners[(i + 1) % N]);
        Fill([&](Vec2 p) {
            float inside = 1e9f;
            for (const Edge& edge : edges) inside = std::min(inside, winding * edge.Distance(p));
            return inside;
        });
    }
    void Triangle(Vec2 a, Vec2 b, Vec2 c) { Polygon(std::array{a, b, c}); }
    void Quad(Vec2 a, Vec2 b, Vec2 c, Vec2 d) { Polygon(std::array{a, b, c, d}); }
    void Stroke(Vec2 from, Vec2 to, float thickness) {
        const Vec2 way = to - from;
        const Vec2 side = Vec2{-way.y, way.x} * (thickness / 2 / Length(way));
        Quad(from + side, to + side, to - side, from - side);
    }
    void Cut(float x0, float y0, float x1, float y1) {
        Erase([=](Vec2 p) {
            return p.x > std::floor(x0) && p.x < std::ceil(x1) && p.y > std::floor(y0) && p.y < std::ceil(y1);
        });
    }
    void Wedge(Vec2 centre, float radius, float fromDegrees, float toDegrees) {
        Erase([=](Vec2 p) {
            const Vec2 way = p - centre;
            float angle = std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>;
            if (angle < 0) angle += 360;
            return Length(way) <= radius && angle >= fromDegrees && angle <= toDegrees;
        });
    }

    Pixels ToPixels() const {
        Pixels pixels(Side, Side);
        for (std::size_t i = 0; i < cells.size(); ++i) {
            std::fill_n(&pixels.rgba[i * 4], 3, std::uint8_t(255));
            pixels.rgba[i * 4 + 3] = std::uint8_t(std::clamp(cells[i], 0.0f, 1.0f) * 255);
        }
        return pixels;
    }

private:
    // From a rounded box: negative inside.
    static float Outside(Vec2 p, Vec2 min, Vec2 max, float radius) {
        const Vec2 size = max - min, centre = min + size * 0.5f;
        radius = std::min(radius, std::min(size.x, size.y) / 2);
        const Vec2 q{std::abs(p.x - centre.x) - size.x / 2 + radius, std::abs(p.y - centre.y) - size.y / 2 + radius};
        return (q.x > 0 && q.y > 0 ? Length(q) : std::max(q.x, q.y)) - radius;
    }
    template <class F> void ForEach(F change) {
        for (int y = 0; y < Side; ++y)
            for (int x = 0; x < Side; ++x)
                change(cells[std::size_t(y) * Side + std::size_t(x)], Vec2{float(x) + 0.5f, float(y) + 0.5f});
    }
    template <class F> void Fill(F inside) {
        ForEach([&](float& cell, Vec2 p) { cell = std::max(cell, std::clamp(inside(p) + 0.5f, 0.0f, 1.0f)); });
    }
    template <class F> void Erase(F isErased) {
        ForEach([&](float& cell, Vec2 p) {
            if (isErased(p)) cell = 0;
        });
    }
    std::vector<float> cells = std::vector<float>(std::size_t(Side) * Side);
};

void DrawStar(Coverage& c) {
    constexpr Vec2 middle{32, 30};
    auto point = [&](int k) {
        const float angle = float(90 + 36 * k) * std::numbers::pi_v<float> / 180, reach = k % 2 == 0 ? 28.0f : 12.0f;
        return middle + Vec2{std::cos(angle), std::sin(angle)} * reach;
    };
    for (int k = 0; k < 10; ++k) c.Triangle(middle, point((k + 1) % 10), point(k));
}

void DrawGlyph(Coverage& c, UiIcons::Kind kind) {
    using enum UiIcons::Kind;
    switch (kind) {
        case Play: c.Triangle({22, 14}, {22, 50}, {50, 32}); break;
        case Trash:
            c.Box(14, 40, 50, 45, 2);
            c.Box(26, 45, 38, 51, 2);
            c.Box(18, 10, 46, 38, 4);
            c.Cut(27, 16, 30, 32);
            c.Cut(34, 16, 37, 32);
            break;
        case Handle:
            for (const float y : {18.0f, 32.0f, 46.0f})
                for (const float x : {25.0f, 39.0f}) c.Disc({x, y}, 3.4f);
            break;
        case Upload:
            c.Box(28, 22, 36, 44, 1.5f);
            c.Triangle({18, 42}, {46, 42}, {32, 56});
            c.Box(12, 8, 52, 13, 2.5f);
            c.Box(12, 8, 17, 22, 2.5f);
            c.Box(47, 8, 52, 22, 2.5f);
            break;
        case Picture:
            c.Frame(10, 14, 54, 50, 4, 3);
            c.Disc({23, 39}, 4.5f);
            c.Triangle({16, 20}, {38, 20}, {27, 34});
            c.Triangle({30, 20}, {50, 20}, {40, 31});
            break;
        case Microphone:
            c.Box(26, 26, 38, 54, 6);
            c.Frame(18, 14, 46, 34, 14, 3);
            c.Cut(18, 24, 46, 34);
            c.Box(30, 6, 34, 16, 1.5f);
            c.Box(22, 6, 42, 10, 1.5f);
            break;
        case Save:
            c.Frame(10, 10, 54, 54, 4, 3.5f);
            c.Box(20, 36, 44, 52, 1.5f);
            c.Cut(34, 40, 40, 49);
            c.Box(18, 12, 46, 28, 1.5f);
            break;
        case Publish:
            c.Box(28, 12, 36, 42, 1.5f);
            c.Triangle({16, 40}, {48, 40}, {32, 58});
            c.Box(14, 4, 50, 9, 2.5f);
            break;
        case Edit:
            c.Quad({18, 27}, {27, 18}, {50, 41}, {41, 50});
            c.Triangle({10, 10}, {18, 27}, {27, 18});
            c.Box(10, 54, 54, 58, 2);
            break;
        case Folder:
            c.Box(8, 40, 30, 50, 3);
            c.Box(8, 12, 56, 46, 4);
            break;
        case Ring:
            c.Ring({32, 32}, 24, 6);
            c.Wedge({32, 32}, 30, 20, 160);
            break;
        case Lock:
            c.Box(13, 6, 51, 38, 6);
            c.Frame(21, 26, 43, 56, 11, 5);
            c.Cut(18, 0, 46, 38);
            c.Box(13, 6, 51, 38, 6);
            c.Cut(29, 14, 35, 28);
            break;
        case Stop: c.Box(20, 20, 44, 44, 3); break;
        case Eye:
            c.Lens({32, 21.7f}, {32, 42.3f}, 24.3f, 3.5f);
            c.Disc({32, 32}, 7);
            break;
        case Ban:
            c.Ring({32, 32}, 24, 6);
            c.Quad({14.9f, 19.1f}, {19.1f, 14.9f}, {49.1f, 44.9f}, {44.9f, 49.1f});
            break;
        case Check:
            c.Stroke({15, 34}, {27, 21}, 7);
            c.Stroke({27, 21}, {49, 45}, 7);
            c.Disc({27, 21}, 3.5f);
            break;
        case Star: DrawStar(c); break;
        case Swords:
            c.Stroke({16, 16}, {52, 52}, 6);
            c.Stroke({48, 16}, {12, 52}, 6);
            c.Stroke({12, 26}, {26, 12}, 5);
            c.Stroke({38, 12}, {52, 26}, 5);
            c.Disc({11, 11}, 5);
            c.Disc({53, 11}, 5);
            break;
        case People:
            c.Disc({42, 44}, 7);
            c.Box(32, 12, 54, 34, 9);
            c.Disc({25, 42}, 9);
            c.Box(10, 8, 40, 31, 11);
            break;
        case Plus:
            c.Box(27, 10, 37, 54, 3);
            c.Box(10, 27, 54, 37, 3);
            break;
    }
}

}  // namespace

const char* UiIcons::NameOf(Kind kind) {
    static constexpr std::array<const char*, Count> names{
        "Play", "Trash", "Handle", "Upload", "Picture", "Microphone", "Save", "Publish", "Edit",   "Folder",
        "Ring", "Lock",  "Stop",   "Eye",    "Ban",     "Check",      "Star", "Swords",  "People", "Plus"};
    const auto number = std::size_t(kind);
    return number < names.size() ? names[number] : "";
}

Pixels UiIcons::Draw(Kind kind) {
    Coverage coverage;
    DrawGlyph(coverage, kind);
    return coverage.ToPixels();
}

Picture UiIcons::Get(Kind kind) {
    static std::unordered_map<Kind, tovrik::Picture> known;
    const auto found = known.find(kind);
    if (found != known.end()) return found->second;
    static const std::vector<std::string> pictures = Resources::All("UI/Icons", {".png", ".jpg"});
    const std::string path = std::string("UI/Icons/") + NameOf(kind);
    const bool hasPicture = std::ranges::count(pictures, path) > 0;
    const tovrik::Picture icon =
        hasPicture ? Pictures::Load(path)
                   : Pictures::Shape("UiIcons " + std::to_string(int(kind)), [kind] { return Draw(kind); });
    return known.emplace(kind, icon).first->second;
}

void RuntimeIcon::Apply() {
    auto* image = node->Find<Image>(In::Self, WithInactive);
    if (image) image->Edit()->picture = custom ? *custom : UiIcons::Get(kind);
}

}  // namespace tovrik
