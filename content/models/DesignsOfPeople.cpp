#include "BodyParts.h"

namespace tovrik {

// Points are relative to the neck or to the hips, in metres.
using glm::vec3;

// A tall boy with a burst of spiky hair.
CharacterDesign DesignZiggy() {
    CharacterDesign design{.name = "Ziggy"};
    design.plan = {.legLength = 0.44f,
                   .hipWidth = 0.085f,
                   .torsoLength = 0.33f,
                   .shoulderWidth = 0.135f,
                   .shoulderDrop = 0.085f,
                   .armLength = 0.37f,
                   .armDrop = 70,
                   .topBase = {0, 0.42f, 0}};
    const Skeleton s = BuildSkeleton(design.plan);
    const vec3 neck = s[Bone::Head], hips = s[Bone::Hips];

    Layer head{.name = "Head", .colour = 0xffb98a, .carriesFace = true, .detail = 1.5f};
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.25f, 0), {0.285f, 0.27f, 0.265f}));
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.12f, 0.03f), {0.215f, 0.14f, 0.205f}, 0.08f));
    Layer hair = CopyOf(head, "Hair", 0xff3f8e, 0.03f);
    hair.carriesFace = false;
    const vec3 crown = neck + vec3(0, 0.27f, -0.02f);
    auto addSpike = [&](float degrees, float back, float length) {
        const float angle = glm::radians(degrees);
        const vec3 direction = glm::normalize(vec3(glm::sin(angle), glm::cos(angle), back));
        const Bone bone = std::abs(degrees) < 60 ? Bone::Top : Bone::Head;
        hair.Add(RoundCone(bone, crown + direction * 0.18f, crown + direction * length, 0.105f, 0.008f, 0.05f));
    };
    for (float side : {-1.0f, 1.0f}) {
        addSpike(84 * side, -0.05f, 0.42f);
        addSpike(43 * side, 0.12f, 0.50f);
        addSpike(62 * side, -0.9f, 0.46f);
    }
    addSpike(0, 0.16f, 0.57f);
    addSpike(0, -0.75f, 0.52f);
    // The hair line is high in front, passes above the ears and is low at the back.
    hair.Keep(HalfSpace(neck + vec3(0, 0.27f, 0), {0, -1, 0.85f}));
    hair.Carve(Ellipsoid(Bone::Head, neck + vec3(0, 0.14f, 0.27f), {0.30f, 0.25f, 0.26f}));
    // Strands in front of the forehead and the ears.
    hair.Add(RoundCone(Bone::Head, neck + vec3(-0.10f, 0.475f, 0.15f), neck + vec3(-0.17f, 0.375f, 0.255f), 0.075f,
                       0.012f, 0.03f));
    hair.Add(RoundCone(Bone::Head, neck + vec3(0.0f, 0.485f, 0.16f), neck + vec3(-0.025f, 0.375f, 0.295f), 0.075f,
                       0.012f, 0.03f));
    hair.Add(RoundCone(Bone::Head, neck + vec3(0.10f, 0.475f, 0.15f), neck + vec3(0.125f, 0.385f, 0.27f), 0.07f, 0.012f,
                       0.03f));
    hair.AddPair(RoundCone(Bone::Head, neck + vec3(0.25f, 0.32f, 0.06f), neck + vec3(0.285f, 0.16f, 0.09f), 0.06f,
                           0.012f, 0.03f));
    head.AddPair(Ellipsoid(Bone::Head, neck + vec3(0.285f, 0.19f, 0.01f), {0.045f, 0.062f, 0.04f}, 0.02f));
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.195f, 0.272f), {0.036f, 0.032f, 0.034f}, 0.02f));

    Layer hands{.name = "Hands", .colour = 0xffb98a, .detail = 0.85f};
    AddHands(hands, s, 0.088f, 0.06f);
    Layer jacket{.name = "Jacket", .colour = 0x4148b8, .detail = 0.85f};
    AddTorso(jacket, s, {0.172f, 0.12f, 0.145f}, {0.118f, 0.13f, 0.115f});
    jacket.CutBelow(hips.y + 0.04f);
    AddSleeves(jacket, s, 0.078f, 0.086f, 0.94f);
    Layer shirt = CopyOf(jacket, "Shirt", 0xffffff, 0.014f);
    shirt.Keep(Ellipsoid(Bone::Chest, neck + vec3(0, -0.02f, 0.20f), {0.075f, 0.20f, 0.16f})).CutAbove(neck.y - 0.05f);
    Layer collar{.name = "Collar", .colour = 0xff3f8e};
    collar.Add(Torus(Bone::Chest, neck + vec3(0, -0.03f, 0.01f), 0.115f, 0.045f, {12, 0, 0}));
    Layer trousers{.name = "Trousers", .colour = 0xeceeff, .detail = 0.85f};
    AddLegs(trousers, s, 0.080f, 0.076f);
    trousers.Add(Ellipsoid(Bone::Hips, hips + vec3(0, 0.035f, 0), {0.148f, 0.11f, 0.125f}, 0.06f));
    trousers.CutBelow(s[Bone::FootL].y + 0.05f);
    Layer boots{.name = "Boots", .colour = 0xff3f8e, .detail = 0.85f};
    boots.AddPair(RoundCone(Bone::ShinL, s[Bone::FootL], s[Bone::FootL] + vec3(0, 0.05f, 0), 0.095f, 0.104f, 0.03f));
    AddShoes(boots, s, {0.105f, 0.09f, 0.16f});

    design.layers = {head, hair, hands, jacket, shirt, collar, trousers, boots};
    design.face = {.iris = 0x2f7fe8, .brow = 0x8f0f47, .freckles = true};
    design.faceCentre = {0, 0.215f, 0};
    return design;
}

// A girl with two big hair puffs and a bell-shaped dress.
CharacterDesign DesignTilda() {
    CharacterDesign design{.name = "Tilda"};
    design.plan = {.legLength = 0.25f,
                   .hipWidth = 0.085f,
                   .torsoLength = 0.29f,
                   .shoulderWidth = 0.12f,
                   .armLength = 0.31f,
                   .armDrop = 46,
                   .earBase = {0.26f, 0.38f, -0.03f},
                   .topBase = {0, 0.45f, 0}};
    const Skeleton s = BuildSkeleton(design.plan);
    const vec3 neck = s[Bone::Head], hips = s[Bone::Hips];

    Layer head{.name = "Head", .colour = 0xa9623a, .carriesFace = true, .detail = 1.5f};
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.25f, 0), {0.28f, 0.265f, 0.26f}));
    head.AddPair(Ellipsoid(Bone::Head, neck + vec3(0.09f, 0.13f, 0.05f), {0.165f, 0.125f, 0.17f}, 0.08f));
    Layer hair = CopyOf(head, "Hair", 0x43213c, 0.03f);
    hair.carriesFace = false;
    hair.Keep(HalfSpace(neck + vec3(0, 0.23f, 0), {0, -1, 0.8f}));
    hair.Carve(Ellipsoid(Bone::Head, neck + vec3(0, 0.14f, 0.27f), {0.30f, 0.27f, 0.26f}));
    head.AddPair(Ellipsoid(Bone::Head, neck + vec3(0.283f, 0.19f, 0.01f), {0.04f, 0.055f, 0.04f}, 0.02f));
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.19f, 0.262f), {0.036f, 0.03f, 0.032f}, 0.02f));
    Layer puffs{.name = "Puffs", .colour = 0x43213c, .detail = 1.0f};
    // Each puff is a small cloud.
    const vec3 puff = neck + vec3(0.39f, 0.47f, -0.04f);
    puffs.AddPair(Ellipsoid(Bone::EarL, puff, vec3(0.155f)));
    for (int i = 0; i < 6; ++i) {
        const float angle = glm::radians(60.0f * i + 15);
        puffs.AddPair(Ellipsoid(Bone::EarL,
                                puff + vec3(glm::cos(angle), glm::sin(angle), i % 2 ? 0.25f : -0.2f) * 0.125f,
                                vec3(0.092f), 0.02f));
    }
    Layer ties{.name = "Ties", .colour = 0x00b8b0};
    ties.AddPair(Torus(Bone::Head, neck + vec3(0.262f, 0.385f, -0.03f), 0.072f, 0.045f, {0, 0, -62}));

    Layer limbs{.name = "Limbs", .colour = 0xa9623a, .detail = 0.85f};
    AddSleeves(limbs, s, 0.048f, 0.064f);
    AddHands(limbs, s, 0.08f, 0.064f);
    AddLegs(limbs, s, 0.08f, 0.075f);
    Layer dress{.name = "Dress", .colour = 0xffd91f, .detail = 1.1f};
    dress.Add(Ellipsoid(Bone::Chest, hips + vec3(0, 0.21f, 0), {0.125f, 0.11f, 0.12f}, 0.06f));
    dress.Add(RoundCone(Bone::Spine, hips + vec3(0, 0.17f, 0), hips + vec3(0, 0.04f, 0), 0.105f, 0.18f, 0.06f));
    dress.Add(Ellipsoid(Bone::Hips, hips + vec3(0, -0.05f, 0), {0.275f, 0.13f, 0.25f}, 0.10f));
    Layer hem = CopyOf(dress, "Hem", 0xffffff, 0.012f);
    hem.CutAbove(hips.y - 0.055f);
    hem.CutBelow(hips.y - 0.115f);
    dress.CutBelow(hips.y - 0.105f);
    Layer puffSleeves{.name = "PuffSleeves", .colour = 0xffd91f, .detail = 0.85f};
    puffSleeves.AddPair(Ellipsoid(Bone::ArmL, s[Bone::ArmL] + vec3(0.03f, -0.015f, 0), vec3(0.096f)));
    Layer boots{.name = "Boots", .colour = 0x00b8b0, .detail = 0.85f};
    boots.AddPair(RoundCone(Bone::ShinL, s[Bone::FootL], s[Bone::FootL] + vec3(0, 0.06f, 0), 0.095f, 0.098f, 0.03f));
    AddShoes(boots, s, {0.10f, 0.09f, 0.15f});

    design.layers = {head, hair, puffs, ties, limbs, dress, hem, puffSleeves, boots};
    design.face = {.iris = 0x6a3416, .brow = 0x2a1226, .blush = 0xff5a5a, .lashes = true};
    design.faceCentre = {0, 0.215f, 0};
    return design;
}

// A wizard who is mostly hat and beard.
CharacterDesign DesignMerlo() {
    CharacterDesign design{.name = "Merlo"};
    design.plan = {.legLength = 0.16f,
                   .hipWidth = 0.11f,
                   .torsoLength = 0.35f,
                   .shoulderWidth = 0.15f,
                   .shoulderDrop = 0.09f,
                   .armLength = 0.35f,
                   .armDrop = 50,
                   .topBase = {0, 0.68f, -0.02f}};
    const Skeleton s = BuildSkeleton(design.plan);
    const vec3 neck = s[Bone::Head], hips = s[Bone::Hips];

    Layer head{.name = "Head", .colour = 0xffc9a0, .carriesFace = true, .detail = 1.3f};
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.23f, 0), {0.275f, 0.25f, 0.25f}));
    head.AddPair(Ellipsoid(Bone::Head, neck + vec3(0.28f, 0.20f, 0), {0.05f, 0.06f, 0.04f}, 0.02f));
    Layer nose{.name = "Nose", .colour = 0xff9d7d, .detail = 2.5f};
    nose.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.17f, 0.27f), {0.060f, 0.050f, 0.058f}));
    Layer hands{.name = "Hands", .colour = 0xffc9a0, .detail = 0.85f};
    AddHands(hands, s, 0.088f, 0.06f);
    Layer beard{.name = "Beard", .colour = 0xf4f6ff, .carriesFace = true, .detail = 1.2f};
    beard.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.06f, 0.085f), {0.25f, 0.115f, 0.195f}, 0.06f));
    beard.Add(
        RoundCone(Bone::Head, neck + vec3(0, 0.02f, 0.13f), neck + vec3(0.03f, -0.26f, 0.26f), 0.165f, 0.02f, 0.06f));
    beard.AddPair(RoundCone(Bone::Head, neck + vec3(0.15f, 0.05f, 0.08f), neck + vec3(0.25f, -0.11f, 0.14f), 0.10f,
                            0.015f, 0.04f));
    beard.AddPair(RoundCone(Bone::Head, neck + vec3(0.22f, 0.08f, 0.04f), neck + vec3(0.275f, 0.20f, 0.03f), 0.07f,
                            0.03f, 0.04f));
    Layer hat{.name = "Hat", .colour = 0x1f4fd8, .detail = 1.3f};
    hat.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.41f, -0.03f), {0.44f, 0.042f, 0.41f}, 0.03f, {-9, 0, 0}));
    hat.AddTube(Bone::Head,
                From(neck, {{0, 0.43f, -0.04f, 0.235f},
                            {0, 0.64f, -0.06f, 0.155f},
                            {0.06f, 0.83f, -0.08f, 0.10f},
                            {0.20f, 0.93f, -0.07f, 0.062f},
                            {0.34f, 0.88f, -0.04f, 0.02f}}),
                Bone::Top);
    Layer band{.name = "Band", .colour = 0xffd23d};
    band.Add(Torus(Bone::Head, neck + vec3(0, 0.465f, -0.045f), 0.205f, 0.045f, {-9, 0, 0}));
    band.Add(Ellipsoid(Bone::Top, neck + vec3(0.37f, 0.84f, -0.04f), vec3(0.055f)));

    Layer gown{.name = "Gown", .colour = 0x1f4fd8};
    gown.Add(Ellipsoid(Bone::Chest, neck + vec3(0, -0.10f, 0), {0.15f, 0.13f, 0.14f}, 0.08f));
    gown.Add(RoundCone(Bone::Spine, neck + vec3(0, -0.15f, 0), hips, 0.14f, 0.20f, 0.08f));
    gown.Add(Ellipsoid(Bone::Hips, hips + vec3(0, -0.05f, 0), {0.275f, 0.15f, 0.245f}, 0.12f));
    Layer hem = CopyOf(gown, "Hem", 0xffd23d, 0.012f);
    hem.CutAbove(hips.y - 0.055f);
    hem.CutBelow(hips.y - 0.12f);
    gown.CutBelow(hips.y - 0.11f);
    Layer sleeves{.name = "Sleeves", .colour = 0x1f4fd8, .detail = 0.85f};
    AddSleeves(sleeves, s, 0.082f, 0.118f, 0.88f);
    Layer legs{.name = "Legs", .colour = 0x1a2a70, .detail = 0.85f};
    AddLegs(legs, s, 0.09f, 0.09f);
    AddShoes(legs, s, {0.105f, 0.085f, 0.175f});

    design.layers = {head, nose, hands, beard, hat, band, gown, hem, sleeves, legs};
    design.face = {.iris = 0x1f4fd8,
                   .brow = 0xf4f6ff,
                   .eyeHeight = 0.12f,
                   .eyeSize = {0.215f, 0.27f},
                   .mouthHeight = -0.56f,
                   .mouthSize = 0.9f,
                   .browWidth = 0.11f};
    design.faceCentre = {0, 0.20f, 0};
    return design;
}

}  // namespace tovrik
