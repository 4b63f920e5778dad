/*
 * Builds small objects from the same soft shapes as the figures, with every shape held by the Root
 * bone. DesignProp is the entrance: it picks a builder by name, and the builder returns a finished
 * design by value. Round objects repeat one shape at equal angles through Around. Layers in one
 * piece melt together, while those in separate pieces only overlap.
 */
#include <stdexcept>

#include "CharacterDesign.h"

namespace tovrik {

using glm::vec3;

namespace {

// What flies is modelled four times as large.
constexpr uint32_t Leaf = 0x3fae49;

// Zero degrees points to the front, along z, and 90 degrees along x: Around(90, 0.1, 0) gives
// (0.1, 0, 0).
vec3 Around(float degrees, float radius, float height) {
    const float angle = glm::radians(degrees);
    return {glm::sin(angle) * radius, height, glm::cos(angle) * radius};
}

PropDesign DesignTomato() {
    PropDesign design{.name = "Tomato"};
    Layer fruit{.name = "Fruit", .colour = 0xf0301f};
    // Five lobes 72 degrees apart. The small blend of 3 cm leaves grooves between them; a larger
    // one would smooth these away.
    for (int lobe = 0; lobe < 5; ++lobe)
        fruit.Add(Ellipsoid(Bone::Root, Around(72.0f * lobe, 0.10f, 0), {0.24f, 0.255f, 0.24f}, 0.03f));
    Layer star{.name = "Star", .colour = Leaf, .detail = 1.4f};
    // The 36 degrees are half a step, which lays each leaf over a groove between two lobes.
    for (int leaf = 0; leaf < 5; ++leaf)
        star.Add(RoundCone(Bone::Root, Around(72.0f * leaf + 36, 0.03f, 0.245f),
                           Around(72.0f * leaf + 36, 0.23f, 0.225f), 0.050f, 0.012f, 0.02f));
    star.Add(RoundCone(Bone::Root, {0, 0.25f, 0}, {0.03f, 0.37f, 0}, 0.035f, 0.028f, 0.03f));
    design.pieces = {{fruit, star}};
    return design;
}

PropDesign DesignRose() {
    PropDesign design{.name = "Rose"};
    // Three rings of petals, each darker and higher than the one around it.
    constexpr uint32_t colours[] = {0xff4d74, 0xe8294f, 0xb8143a};
    constexpr float radii[] = {0.155f, 0.095f, 0.035f}, heights[] = {0.42f, 0.49f, 0.55f};
    for (int ring = 0; ring < 3; ++ring) {
        Layer petals{.name = "Petals" + std::to_string(ring + 1), .colour = colours[ring], .detail = 1.2f};
        const int count = 5 - ring;
        for (int petal = 0; petal < count; ++petal) {
            // The rings have 5, 4 and 3 petals. Another 40 degrees per ring keeps petals from
            // lining up: the second ring starts at 40, 130, 220 and 310.
            const float degrees = 360.0f * petal / count + 40.0f * ring;
            // The turn about x comes first and leans the top of the petal outwards by 24 degrees.
            // The turn about y then faces it the way Around placed it, so both must use the same
            // angle.
            petals.Add(Ellipsoid(Bone::Root, Around(degrees, radii[ring], heights[ring]),
                                 {0.135f - 0.028f * ring, 0.150f - 0.012f * ring, 0.060f}, 0.012f, {24, degrees, 0}));
        }
        if (ring == 0) petals.Add(Ellipsoid(Bone::Root, {0, 0.36f, 0}, {0.15f, 0.13f, 0.15f}, 0.04f));
        // A piece for each ring lets the petals overlap without melting into the next ring.
        design.pieces.push_back({petals});
    }
    Layer stem{.name = "Stem", .colour = Leaf};
    stem.AddTube(Bone::Root, {{0, 0.27f, 0, 0.036f}, {0.025f, -0.15f, 0, 0.032f}, {-0.02f, -0.68f, 0, 0.030f}});
    for (int leaf = 0; leaf < 5; ++leaf)
        stem.Add(RoundCone(Bone::Root, {0, 0.25f, 0}, Around(72.0f * leaf, 0.19f, 0.31f), 0.055f, 0.012f, 0.03f));
    for (float side : {-1.0f, 1.0f}) {
        // Sets the two leaves at different heights: -0.13 for the side -1 and -0.31 for the side
        // 1.
        const float height = -0.22f - 0.09f * side;
        Shape blade = RoundCone(Bone::Root, {0.09f * side, height + 0.03f, 0}, {0.25f * side, height + 0.13f, 0},
                                0.075f, 0.014f, 0.02f);
        // Thins the blade from a radius of 7.5 cm to about 3.4 cm in depth. It has to be set
        // before Add, which stores a copy.
        blade.flatness = 2.2f;
        stem.Add(blade);
        stem.Add(
            RoundCone(Bone::Root, {0, height - 0.02f, 0}, {0.09f * side, height + 0.03f, 0}, 0.022f, 0.026f, 0.02f));
    }
    design.pieces.push_back({stem});
    return design;
}

PropDesign DesignMicrophone() {
    PropDesign design{.name = "Microphone", .scale = 1};
    Layer stand{.name = "Stand", .colour = 0x5a2f86};
    stand.Add(RoundCone(Bone::Root, {0, 0.03f, 0}, {0, 0.05f, 0}, 0.17f, 0.15f, 0.02f));
    stand.AddTube(Bone::Root, {{0, 0.04f, 0, 0.022f}, {0, 0.82f, 0, 0.020f}});
    Layer holder{.name = "Holder", .colour = 0xffc93c};
    holder.Add(RoundCone(Bone::Root, {0, 0.80f, 0}, {0, 0.86f, 0.05f}, 0.045f, 0.050f, 0.02f));
    Layer grip{.name = "Grip", .colour = 0x2f1b52};
    grip.Add(RoundCone(Bone::Root, {0, 0.80f, -0.06f}, {0, 0.93f, 0.09f}, 0.038f, 0.055f, 0.01f));
    Layer head{.name = "Head", .colour = 0xfff1d6, .detail = 1.2f};
    head.Add(Ellipsoid(Bone::Root, {0, 0.975f, 0.14f}, {0.088f, 0.088f, 0.088f}, 0.01f));
    design.pieces = {{stand}, {holder}, {grip}, {head}};
    return design;
}

PropDesign DesignPumpkin() {
    PropDesign design{.name = "Pumpkin", .scale = 1};
    Layer fruit{.name = "Fruit", .colour = 0xff8a1f};
    for (int lobe = 0; lobe < 8; ++lobe)
        fruit.Add(Ellipsoid(Bone::Root, Around(45.0f * lobe, 0.17f, 0.24f), {0.17f, 0.24f, 0.17f}, 0.015f));
    Layer stem{.name = "Stem", .colour = Leaf};
    stem.AddTube(Bone::Root, {{0, 0.42f, 0, 0.05f}, {0.01f, 0.52f, 0, 0.035f}, {0.06f, 0.58f, 0.02f, 0.040f}});
    Layer face{.name = "Face", .colour = 0xffe06b};
    for (const float side : {-1.0f, 1.0f})
        face.Add(Ellipsoid(Bone::Root, {0.115f * side, 0.29f, 0.318f}, {0.045f, 0.058f, 0.02f}, 0.005f));
    // The squares bend the row into a grin that follows the round fruit: the middle tooth lies at
    // height 0.150 and depth 0.327, the outer ones at 0.206 and 0.295. Neighbours are 5.8 cm apart
    // but 7.2 cm wide, so they run together.
    for (int tooth = -2; tooth <= 2; ++tooth)
        face.Add(Ellipsoid(Bone::Root,
                           {0.058f * tooth, 0.150f + 0.014f * tooth * tooth, 0.327f - 0.008f * tooth * tooth},
                           {0.036f, 0.030f, 0.02f}, 0.012f));
    design.pieces = {{fruit, stem}, {face}};
    return design;
}

}  // namespace

// Names must match exactly, including capitals. Any other name, even an empty one, throws instead
// of giving an empty design.
PropDesign DesignProp(std::string_view name) {
    if (name == "Microphone") return DesignMicrophone();
    if (name == "Pumpkin") return DesignPumpkin();
    if (name == "Rose") return DesignRose();
    if (name == "Tomato") return DesignTomato();
    throw std::invalid_argument("There is no prop named " + std::string(name));
}

}  // namespace tovrik
