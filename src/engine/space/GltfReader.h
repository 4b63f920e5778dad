// Reads glTF 2.0 binaries into the game's own models and its left-handed space.
#pragma once
#include <cstdint>
#include <span>
#include <string>

namespace tovrik {

struct Model;

// Replaces what `model` held. Gives what is wrong with the file, and an empty model with it, or nothing.
std::string ReadGltf(std::span<const std::uint8_t> file, Model& model);

}  // namespace tovrik
