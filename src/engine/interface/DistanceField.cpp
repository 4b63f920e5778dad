#include "engine/interface/DistanceField.h"

#include <algorithm>
#include <cmath>

namespace tovrik {
namespace {

constexpr float far = 1e10f;

// The exact squared distance to the nearest seed, one line at a time: the lower envelope of a parabola on every pixel
// whose height is the squared distance found so far (Felzenszwalb and Huttenlocher).
class LineTransform {
public:
    explicit LineTransform(int longest)
        : heights(std::size_t(longest)),
          tops(std::size_t(longest)),
          starts(std::size_t(longest) + 1),
          halfInverse(std::size_t(longest)) {
        for (int i = 1; i < longest; ++i) halfInverse[std::size_t(i)] = 0.5f / float(i);
    }

    void Run(float* line, int count, std::ptrdiff_t stride) {
        auto at = [](int i) { return std::size_t(i); };
        for (int i = 0; i < count; ++i) heights[at(i)] = line[i * stride];
        int last = 0;
        tops[0] = 0;
        starts[0] = -far;
        starts[1] = far;
        for (int i = 1; i < count; ++i) {
            auto meet = [&](int top) {
                return (heights[at(i)] - heights[at(top)]) * halfInverse[at(i - top)] + float(i + top) / 2;
            };
            float start = meet(tops[at(last)]);
            while (last > 0 && start <= starts[at(last)]) start = meet(tops[at(--last)]);
            ++last;
            tops[at(last)] = i;
            starts[at(last)] = start;
            starts[at(last) + 1] = far;
        }
        for (int i = 0, k = 0; i < count; ++i) {
            while (starts[at(k) + 1] < float(i)) ++k;
            int way = i - tops[at(k)];
            line[i * stride] = heights[at(tops[at(k)])] + float(way * way);
        }
    }

private:
    std::vector<float> heights;
    std::vector<int> tops;  // the parabola that is lowest from starts[k] to starts[k + 1]
    std::vector<float> starts;
    std::vector<float> halfInverse;  // of a distance: divisions would take most of the time
};

void Transform(std::vector<float>& field, int width, int height) {
    LineTransform lines(std::max(width, height));
    for (int x = 0; x < width; ++x) lines.Run(&field[std::size_t(x)], height, width);
    for (int y = 0; y < height; ++y) lines.Run(&field[std::size_t(y) * std::size_t(width)], width, 1);
}

}  // namespace

std::vector<std::uint8_t> DistanceField(const std::vector<std::uint8_t>& coverage, int width, int height, float reach) {
    std::vector<float> outside(coverage.size(), far), inside(coverage.size(), 0);
    for (std::size_t i = 0; i < coverage.size(); ++i) {
        if (coverage[i] == 0) continue;
        float offset = 0.5f - float(coverage[i]) / 255;  // of the outline from the pixel's middle
        outside[i] = offset > 0 ? offset * offset : 0;
        inside[i] = coverage[i] == 255 ? far : offset < 0 ? offset * offset : 0;
    }
    Transform(outside, width, height);
    Transform(inside, width, height);
    std::vector<std::uint8_t> result(coverage.size());
    for (std::size_t i = 0; i < result.size(); ++i) {
        float distance = std::sqrt(inside[i]) - std::sqrt(outside[i]);
        result[i] = std::uint8_t(std::clamp(128 + distance / reach * 127.5f, 0.0f, 255.0f));
    }
    return result;
}

}  // namespace tovrik
