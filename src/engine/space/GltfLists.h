// The lists of numbers in a glTF file, however it stores them. Throws std::runtime_error, with the reason, for what
// isn't there or can't be read.
#pragma once
#include <cstdint>
#include <span>
#include <vector>

namespace tinygltf {
struct Accessor;
struct BufferView;
class Model;
}  // namespace tinygltf

namespace tovrik {

class GltfLists {
public:
    explicit GltfLists(const tinygltf::Model& file) : file(file) {}

    // `width` numbers for each entry of the list.
    std::vector<float> Floats(int list, int width) const;
    std::vector<std::uint32_t> Integers(int list, int width) const;
    std::span<const std::uint8_t> BytesOf(int view) const;

private:
    const tinygltf::Accessor& ListAt(int number) const;
    template <class F> void ForEach(const tinygltf::Accessor& list, int width, F use) const;

    const tinygltf::Model& file;
};

}  // namespace tovrik
