// Material: how a mesh's part looks. Values are set by name at three levels: a material shared by many renderers, a
// renderer's own copy of it, and a renderer's overrides, which win and never touch a material.
#pragma once
#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "engine/base/Pixels.h"
#include "engine/interface/Geometry.h"

namespace tovrik {

enum class MaterialKind : std::uint8_t {
    Toon,      // two tones and an outline
    Face,      // up to three pictures upon each other, shaded like the skin below
    Unlit,     // its colour as it is; may be transparent
    Emissive,  // shines: neither light nor fog change it
};

// The values that are known, and what holds where one isn't set:
//   "Colour"           Colour   white; all of it: multiplies what the vertices and pictures say
//   "Picture"          pixels   none
//   "PictureOffset"    Colour   0; its r and g are added to the place in the picture, whose lower left is 0
//   "Grey"             number   0; 1 takes all colour away
//   "Glow"             number   0; adds light of the part's own colour
//   "OutlineWidth"     number   1
//   "OutlineColour"    Colour   clear: a deep version of what it surrounds, as far as this one is clear
//   "Picture2", "Picture2Offset", "Picture3", "Picture3Offset": of a face, lying on the first picture
using MaterialValue = std::variant<float, Colour, std::shared_ptr<const Pixels>>;

class MaterialValues {
public:
    void Set(std::string_view name, MaterialValue value);
    const MaterialValue* Find(std::string_view name) const;

private:
    std::vector<std::pair<std::string, MaterialValue>> values;  // a handful: looked through one by one
};

// What several of them say together: of those that know a name, the first wins. It borrows them.
class MaterialLevels {
public:
    MaterialLevels(const MaterialValues& first, const MaterialValues& second, const MaterialValues& third)
        : levels{&first, &second, &third} {}
    template <class T> T Get(std::string_view name, const T& otherwise) const {
        for (const MaterialValues* level : levels)
            if (const MaterialValue* value = level->Find(name)) {
                const T* typed = std::get_if<T>(value);
                return typed ? *typed : otherwise;
            }
        return otherwise;
    }

private:
    std::array<const MaterialValues*, 3> levels;
};

struct Material {
    Material() = default;
    explicit Material(MaterialKind k, Colour colour = {}) : kind(k) { values.Set("Colour", colour); }

    std::string name;
    MaterialKind kind = MaterialKind::Toon;
    MaterialValues values{};
    bool isTransparent = false;  // of Unlit and Emissive; a face always is
    bool seesBothSides = false;

    // What is drawn one after the other. Toon materials have "Main" and "Outline", others "Main" alone.
    bool HasPass(std::string_view pass) const;
    bool IsPassEnabled(std::string_view pass) const;
    void SetPassEnabled(std::string_view pass, bool isOn);  // of a pass it has

private:
    bool isMainEnabled = true, isOutlineEnabled = true;
};

// A PNG or JPEG among the resources; read once. A missing or broken one is reported once and gives none.
std::shared_ptr<const Pixels> LoadPixels(const std::string& path);

// Where a cell of a picture begins, for "PictureOffset": cells are counted from the top left, row by row.
Colour PictureCell(int number, int columns, int rows);

}  // namespace tovrik
