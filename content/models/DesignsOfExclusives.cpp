#include "BodyParts.h"

namespace tovrik {

// Points are relative to the neck or to the hips, in metres.
using glm::vec3;

// A tin robot with a box for a head.
CharacterDesign DesignVolto() {
    CharacterDesign design{.name = "Volto"};
    design.plan = {.legLength = 0.25f,
                   .hipWidth = 0.10f,
                   .torsoLength = 0.32f,
                   .shoulderWidth = 0.185f,
                   .shoulderDrop = 0.085f,
                   .armLength = 0.34f,
                   .armDrop = 68,
                   .topBase = {0, 0.50f, 0}};
    const Skeleton s = BuildSkeleton(design.plan);
    const vec3 neck = s[Bone::Head], hips = s[Bone::Hips];
    constexpr uint32_t tin = 0xb9c8e6, red = 0xff4f3d, lamp = 0xffd53d;

    // A large ellipsoid cut flat on all sides keeps softly rounded corners.
    Layer head{.name = "Head", .colour = tin, .carriesFace = true, .detail = 1.4f};
    const vec3 middle = neck + vec3(0, 0.255f, 0);
    head.Add(Ellipsoid(Bone::Head, middle, {0.37f, 0.315f, 0.32f}));
    for (float side : {-1.0f, 1.0f}) {
        head.Keep(HalfSpace(middle + vec3(0.295f * side, 0, 0), {side, 0, 0}));
        head.Keep(HalfSpace(middle + vec3(0, 0.235f * side, 0), {0, side, 0}));
        head.Keep(HalfSpace(middle + vec3(0, 0, 0.235f * side), {0, 0, side}));
    }
    Layer screen{.name = "Screen", .colour = 0xeafcff, .carriesFace = true, .detail = 1.3f};
    screen.Add(Ellipsoid(Bone::Head, middle + vec3(0, 0, 0.12f), {0.262f, 0.212f, 0.20f}));
    screen.Keep(HalfSpace(middle + vec3(0, 0, 0.255f), {0, 0, 1}));
    Layer bolts{.name = "Bolts", .colour = red};
    bolts.AddPair(RoundCone(Bone::Head, middle + vec3(0.27f, 0, 0), middle + vec3(0.345f, 0, 0), 0.085f, 0.062f, 0));
    bolts.Add(RoundCone(Bone::Head, neck + vec3(0, 0.46f, 0), neck + vec3(0, 0.51f, 0), 0.085f, 0.055f, 0));
    Layer antenna{.name = "Antenna", .colour = 0x5b6a94, .detail = 1.4f};
    antenna.Add(RoundCone(Bone::Top, neck + vec3(0, 0.50f, 0), neck + vec3(0, 0.70f, 0), 0.024f, 0.020f, 0));
    Layer lamps{.name = "Lamps", .colour = lamp, .detail = 1.3f};
    lamps.Add(Ellipsoid(Bone::Top, neck + vec3(0, 0.75f, 0), vec3(0.070f), 0));

    Layer trunk{.name = "Trunk", .colour = tin, .detail = 0.85f};
    trunk.Add(RoundCone(Bone::Spine, hips + vec3(0, 0.07f, 0), hips + vec3(0, 0.21f, 0), 0.185f, 0.190f, 0.05f));
    Layer belt = CopyOf(trunk, "Belt", red, 0.016f);
    belt.CutAbove(hips.y + 0.045f).CutBelow(hips.y - 0.04f);
    Layer gauge{.name = "Gauge", .colour = lamp, .detail = 1.4f};
    gauge.Add(Ellipsoid(Bone::Spine, hips + vec3(0, 0.155f, 0.165f), {0.072f, 0.072f, 0.042f}, 0));
    Layer limbs{.name = "Limbs", .colour = 0x5b6a94, .detail = 0.85f};
    AddSleeves(limbs, s, 0.062f, 0.058f, 0.9f);
    AddLegs(limbs, s, 0.072f, 0.068f);
    Layer shoulders{.name = "Shoulders", .colour = red, .detail = 0.85f};
    shoulders.AddPair(Ellipsoid(Bone::ArmL, s[Bone::ArmL] + vec3(0.015f, 0, 0), vec3(0.092f)));
    Layer gloves{.name = "Gloves", .colour = red, .detail = 0.85f};
    AddHands(gloves, s, 0.090f, 0.088f);
    AddShoes(gloves, s, {0.115f, 0.09f, 0.16f});

    design.layers = {head, screen, bolts, antenna, lamps, trunk, belt, gauge, limbs, shoulders, gloves};
    design.face = {.iris = 0x1a86d8,
                   .brow = 0x33406b,
                   .eyeSpacing = 0.36f,
                   .eyeHeight = 0.12f,
                   .eyeSize = {0.22f, 0.29f},
                   .mouthHeight = -0.40f};
    design.faceCentre = {0, 0.235f, 0};
    return design;
}

// A pumpkin in a cape, for the nights of autumn.
CharacterDesign DesignGourdon() {
    CharacterDesign design{.name = "Gourdon"};
    design.plan = {.legLength = 0.30f,
                   .hipWidth = 0.085f,
                   .torsoLength = 0.30f,
                   .shoulderWidth = 0.125f,
                   .shoulderDrop = 0.08f,
                   .armLength = 0.35f,
                   .armDrop = 62,
                   .topBase = {0, 0.47f, 0}};
    const Skeleton s = BuildSkeleton(design.plan);
    const vec3 neck = s[Bone::Head], hips = s[Bone::Hips];
    constexpr uint32_t cloth = 0x3d2a78, leaf = 0x6fc23a;

    // Ribs side by side make the pumpkin; the one in front is wide, so that the face lies flat.
    Layer head{.name = "Head", .colour = 0xff7614, .carriesFace = true, .detail = 1.4f};
    const vec3 middle = neck + vec3(0, 0.235f, 0);
    head.Add(Ellipsoid(Bone::Head, middle + vec3(0, 0, 0.035f), {0.245f, 0.235f, 0.255f}));
    for (float degrees : {52.0f, 92.0f, 130.0f}) {
        const vec3 out{glm::sin(glm::radians(degrees)), 0, glm::cos(glm::radians(degrees))};
        head.AddPair(Ellipsoid(Bone::Head, middle + out * 0.185f, {0.150f, 0.232f, 0.150f}, 0.012f));
    }
    head.Add(Ellipsoid(Bone::Head, middle + vec3(0, 0, -0.17f), {0.150f, 0.232f, 0.150f}, 0.012f));
    Layer stem{.name = "Stem", .colour = leaf, .detail = 1.4f};
    stem.AddTube(
        Bone::Top,
        From(neck,
             {{0, 0.43f, 0, 0.085f}, {0.01f, 0.53f, 0, 0.048f}, {0.06f, 0.63f, 0, 0.044f}, {0.14f, 0.67f, 0, 0.050f}}));
    for (float degrees : {-70.0f, 25.0f, 150.0f}) {
        const vec3 out{glm::sin(glm::radians(degrees)), 0, glm::cos(glm::radians(degrees))};
        stem.Add(RoundCone(Bone::Top, neck + vec3(0, 0.46f, 0) + out * 0.05f, neck + vec3(0, 0.45f, 0) + out * 0.19f,
                           0.050f, 0.012f, 0.02f));
    }

    Layer suit{.name = "Suit", .colour = cloth, .detail = 0.85f};
    AddTorso(suit, s, {0.150f, 0.12f, 0.135f}, {0.118f, 0.12f, 0.115f});
    AddLegs(suit, s, 0.078f, 0.072f);
    Layer shirt = CopyOf(suit, "Shirt", 0xfff3dc, 0.014f);
    shirt.Keep(Ellipsoid(Bone::Spine, hips + vec3(0, 0.17f, 0.20f), {0.085f, 0.17f, 0.16f}));
    AddSleeves(suit, s, 0.072f, 0.084f, 0.92f);
    Layer cape{.name = "Cape", .colour = 0x8b3fd1, .detail = 1.1f};
    cape.Add(
        RoundCone(Bone::Chest, neck + vec3(0, -0.08f, -0.03f), hips + vec3(0, 0.10f, -0.08f), 0.13f, 0.20f, 0.05f));
    cape.Add(
        RoundCone(Bone::Spine, hips + vec3(0, 0.10f, -0.08f), hips + vec3(0, -0.10f, -0.12f), 0.20f, 0.24f, 0.05f));
    cape.Keep(HalfSpace(hips + vec3(0, 0, -0.075f), {0, -0.12f, 1})).CutBelow(hips.y - 0.16f);
    Layer collar{.name = "Collar", .colour = leaf};
    collar.Add(Torus(Bone::Chest, neck + vec3(0, -0.03f, 0.01f), 0.112f, 0.046f, {10, 0, 0}));
    collar.AddPair(RoundCone(Bone::Chest, neck + vec3(0.02f, -0.055f, 0.165f), neck + vec3(0.105f, -0.06f, 0.165f),
                             0.022f, 0.048f, 0.01f));
    Layer hands{.name = "Hands", .colour = 0xfff3dc, .detail = 0.85f};
    AddHands(hands, s, 0.086f, 0.058f);
    Layer boots{.name = "Boots", .colour = 0x241542, .detail = 0.85f};
    boots.AddPair(RoundCone(Bone::ShinL, s[Bone::FootL], s[Bone::FootL] + vec3(0, 0.05f, 0), 0.090f, 0.098f, 0.03f));
    AddShoes(boots, s, {0.10f, 0.085f, 0.165f});

    design.layers = {head, stem, suit, shirt, cape, collar, hands, boots};
    design.face = {.iris = 0x3f8f1f,
                   .brow = 0x7a2c00,
                   .blush = 0xe63c1e,
                   .eyeSpacing = 0.36f,
                   .eyeHeight = 0.14f,
                   .eyeSize = {0.25f, 0.31f},
                   .mouthHeight = -0.42f,
                   .mouthSize = 1.15f,
                   .fangs = true};
    design.faceCentre = {0, 0.215f, 0.02f};
    return design;
}

// A unicorn with a mane in three colours.
CharacterDesign DesignStella() {
    CharacterDesign design{.name = "Stella"};
    design.plan = {.legLength = 0.24f,
                   .hipWidth = 0.095f,
                   .torsoLength = 0.29f,
                   .shoulderWidth = 0.125f,
                   .shoulderDrop = 0.072f,
                   .armLength = 0.31f,
                   .armDrop = 64,
                   .earBase = {0.15f, 0.45f, -0.02f},
                   .topBase = {0, 0.47f, 0.08f},
                   .tailBase = {0, 0.05f, -0.16f},
                   .tailTip = {0.26f, 0.06f, -0.32f}};
    const Skeleton s = BuildSkeleton(design.plan);
    const vec3 neck = s[Bone::Head], hips = s[Bone::Hips];
    constexpr uint32_t coat = 0xbfe4ff, gold = 0xffcb3a;
    constexpr uint32_t strands[] = {0xff6fb5, 0xffd95a, 0x9a6bff};

    Layer head{.name = "Head", .colour = coat, .carriesFace = true, .detail = 1.4f};
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.255f, 0), {0.275f, 0.25f, 0.25f}));
    head.AddPair(FlatCone(Bone::Head, neck + vec3(0.16f, 0.42f, -0.03f), neck + vec3(0.235f, 0.64f, -0.04f), 0.085f,
                          0.016f, 1.5f, Bone::EarL));
    Layer muzzle{.name = "Muzzle", .colour = 0xffe3f1, .carriesFace = true, .detail = 1.3f};
    muzzle.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.12f, 0.12f), {0.205f, 0.125f, 0.175f}));
    Layer horn{.name = "Horn", .colour = gold, .detail = 1.4f};
    horn.Add(RoundCone(Bone::Top, neck + vec3(0, 0.47f, 0.11f), neck + vec3(0, 0.80f, 0.17f), 0.070f, 0.010f, 0));
    // Rings around the horn look like its twist.
    for (int ring = 0; ring < 3; ++ring) {
        const float along = 0.18f + 0.2f * ring;
        horn.Add(Torus(Bone::Top, neck + glm::mix(vec3(0, 0.47f, 0.11f), vec3(0, 0.80f, 0.17f), along),
                       0.058f - 0.046f * along, 0.015f, {10, 0, 14}, 0.006f));
    }

    // The mane falls over the forehead to one side and down the back of the neck.
    Layer manes[3];
    const std::vector<glm::vec4> locks[3] = {
        {{-0.02f, 0.50f, 0.10f, 0.075f}, {-0.13f, 0.46f, 0.19f, 0.070f}, {-0.23f, 0.33f, 0.17f, 0.030f}},
        {{0.0f, 0.52f, -0.02f, 0.085f},
         {-0.17f, 0.47f, 0.03f, 0.090f},
         {-0.31f, 0.28f, 0.03f, 0.080f},
         {-0.34f, 0.08f, 0.03f, 0.025f}},
        {{0.0f, 0.49f, -0.12f, 0.095f},
         {-0.11f, 0.36f, -0.22f, 0.110f},
         {-0.20f, 0.14f, -0.22f, 0.095f},
         {-0.27f, -0.06f, -0.17f, 0.025f}}};
    const std::vector<glm::vec4> tails[3] = {{{0, 0.05f, -0.12f, 0.045f},
                                              {0.16f, 0.07f, -0.28f, 0.075f},
                                              {0.32f, 0.20f, -0.33f, 0.070f},
                                              {0.46f, 0.33f, -0.30f, 0.018f}},
                                             {{0.02f, 0.04f, -0.14f, 0.045f},
                                              {0.18f, -0.01f, -0.29f, 0.080f},
                                              {0.36f, 0.06f, -0.34f, 0.070f},
                                              {0.51f, 0.17f, -0.31f, 0.018f}},
                                             {{0.02f, 0.02f, -0.14f, 0.045f},
                                              {0.18f, -0.09f, -0.28f, 0.075f},
                                              {0.34f, -0.08f, -0.33f, 0.065f},
                                              {0.49f, 0.0f, -0.31f, 0.018f}}};
    for (int i = 0; i < 3; ++i) {
        manes[i] = {.name = "Mane" + std::to_string(i + 1), .colour = strands[i]};
        manes[i].AddTube(Bone::Head, From(neck, locks[i]));
        manes[i].AddTube(Bone::Tail, From(hips, tails[i]), Bone::TailTip);
    }

    Layer trunk{.name = "Trunk", .colour = coat, .detail = 0.85f};
    AddTorso(trunk, s, {0.175f, 0.14f, 0.155f}, {0.118f, 0.12f, 0.115f});
    AddLegs(trunk, s, 0.094f, 0.082f);
    Layer belly = CopyOf(trunk, "Belly", 0xffe3f1, 0.014f);
    belly.Keep(Ellipsoid(Bone::Hips, hips + vec3(0, 0.10f, 0.17f), {0.11f, 0.165f, 0.15f}));
    AddSleeves(trunk, s, 0.068f, 0.064f, 0.9f);
    Layer hooves{.name = "Hooves", .colour = gold, .detail = 0.85f};
    AddHands(hooves, s, 0.083f, 0.084f);
    AddShoes(hooves, s, {0.10f, 0.085f, 0.145f});

    design.layers = {head, muzzle, horn, manes[0], manes[1], manes[2], trunk, belly, hooves};
    design.face = {.iris = 0x8a45d6,
                   .brow = 0x8a3a78,
                   .eyeSpacing = 0.38f,
                   .eyeHeight = 0.17f,
                   .eyeSize = {0.25f, 0.32f},
                   .mouthHeight = -0.44f,
                   .mouthSize = 0.95f,
                   .lashes = true,
                   .nostrils = true};
    design.faceCentre = {0, 0.205f, 0};
    return design;
}

}  // namespace tovrik
