// Values for the uniforms of shaders, by name. A uniform without a value is zero.
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace tovrik {

class ShaderValues {
public:
    static constexpr std::size_t MostNumbers = 16;  // in a mat4, row by row

    static std::uint32_t NumberOf(std::string_view name);  // the same for the same name, as long as the program runs

    void Set(std::uint32_t number, std::span<const float> numbers);
    void Set(std::string_view name, std::span<const float> numbers) { Set(NumberOf(name), numbers); }
    void Set(std::string_view name, float x, float y = 0, float z = 0, float w = 0) {
        Set(NumberOf(name), std::array{x, y, z, w});
    }
    void Clear() { values.clear(); }
    const std::array<float, MostNumbers>* Find(std::uint32_t number) const;

private:
    struct Value {
        std::uint32_t number;
        std::array<float, MostNumbers> numbers;
    };
    std::vector<Value> values;
};

}  // namespace tovrik
