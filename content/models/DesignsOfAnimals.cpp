#include "BodyParts.h"

namespace tovrik {

// Points are relative to the neck or to the hips, in metres.
using glm::vec3;

// A broad, gentle bull.
CharacterDesign DesignBruno() {
    CharacterDesign design{.name = "Bruno"};
    design.plan = {.legLength = 0.22f,
                   .hipWidth = 0.13f,
                   .torsoLength = 0.37f,
                   .shoulderWidth = 0.235f,
                   .shoulderDrop = 0.098f,
                   .armLength = 0.34f,
                   .armDrop = 64,
                   .earBase = {0.27f, 0.22f, 0},
                   .topBase = {0, 0.44f, 0.05f},
                   .tailBase = {0, 0.05f, -0.22f},
                   .tailTip = {0.30f, 0.05f, -0.38f}};
    const Skeleton s = BuildSkeleton(design.plan);
    const vec3 neck = s[Bone::Head], hips = s[Bone::Hips];

    Layer head{.name = "Head", .colour = 0xa065f0, .carriesFace = true, .detail = 1.4f};
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.23f, 0.02f), {0.30f, 0.26f, 0.255f}));
    Layer ears{.name = "Ears", .colour = 0xa065f0};
    ears.AddPair(Ellipsoid(Bone::EarL, neck + vec3(0.35f, 0.20f, -0.01f), {0.125f, 0.066f, 0.05f}, 0.02f, {0, 0, -18}));
    Layer innerEars{.name = "InnerEars", .colour = 0xf3a9d9, .detail = 0.8f};
    innerEars.AddPair(
        Ellipsoid(Bone::EarL, neck + vec3(0.365f, 0.195f, 0.022f), {0.085f, 0.040f, 0.032f}, 0.02f, {0, 0, -18}));
    Layer muzzle{.name = "Muzzle", .colour = 0xf8d3ee, .carriesFace = true, .detail = 1.3f};
    muzzle.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.10f, 0.155f), {0.22f, 0.13f, 0.16f}));
    Layer horns{.name = "Horns", .colour = 0xfff0bf, .detail = 1.5f};
    for (float side : {-1.0f, 1.0f})
        horns.AddTube(Bone::Head, From(neck, {{0.18f * side, 0.39f, 0, 0.080f},
                                              {0.33f * side, 0.42f, 0, 0.074f},
                                              {0.44f * side, 0.51f, 0.02f, 0.056f},
                                              {0.47f * side, 0.66f, 0.05f, 0.016f}}));
    Layer tuft{.name = "Tuft", .colour = 0x43207f};
    tuft.Add(Ellipsoid(Bone::Top, neck + vec3(0, 0.475f, 0.05f), {0.14f, 0.075f, 0.13f}));
    tuft.AddPair(RoundCone(Bone::Top, neck + vec3(0.05f, 0.47f, 0.12f), neck + vec3(0.14f, 0.40f, 0.245f), 0.065f,
                           0.015f, 0.03f));
    tuft.Add(
        RoundCone(Bone::Top, neck + vec3(0, 0.48f, 0.12f), neck + vec3(0.0f, 0.375f, 0.285f), 0.07f, 0.016f, 0.03f));
    tuft.Add(
        RoundCone(Bone::TailTip, hips + vec3(0.43f, 0.18f, -0.36f), hips + vec3(0.48f, 0.36f, -0.34f), 0.075f, 0.02f));

    Layer trunk{.name = "Trunk", .colour = 0xa065f0, .detail = 0.85f};
    AddTorso(trunk, s, {0.205f, 0.17f, 0.195f}, {0.255f, 0.20f, 0.215f});
    AddLegs(trunk, s, 0.12f, 0.11f);
    Layer shorts = CopyOf(trunk, "Shorts", 0xffcf2e, 0.026f);
    shorts.CutAbove(hips.y + 0.07f).CutBelow(s[Bone::FootL].y + 0.045f);
    Layer belly = CopyOf(trunk, "Belly", 0xf8d3ee, 0.014f);
    belly.Keep(Ellipsoid(Bone::Spine, hips + vec3(0, 0.19f, 0.22f), {0.135f, 0.16f, 0.20f})).CutBelow(hips.y + 0.06f);
    trunk.CutBelow(hips.y - 0.02f);  // the shorts and the hooves replace the legs
    AddSleeves(trunk, s, 0.105f, 0.092f, 0.95f);
    trunk.AddTube(Bone::Tail,
                  From(hips, {{0, 0.05f, -0.16f, 0.04f},
                              {0.18f, 0.0f, -0.32f, 0.034f},
                              {0.36f, 0.05f, -0.38f, 0.032f},
                              {0.43f, 0.20f, -0.36f, 0.032f}}),
                  Bone::TailTip);
    Layer hooves{.name = "Hooves", .colour = 0x43207f, .detail = 0.85f};
    AddLegs(hooves, s, 0.09f, 0.10f);
    AddHands(hooves, s, 0.100f, 0.108f);
    AddShoes(hooves, s, {0.125f, 0.09f, 0.155f});

    design.layers = {head, ears, innerEars, muzzle, horns, tuft, trunk, belly, shorts, hooves};
    design.face = {.iris = 0x6a3416,
                   .brow = 0x2c1259,
                   .eyeSpacing = 0.34f,
                   .eyeHeight = 0.24f,
                   .eyeSize = {0.24f, 0.30f},
                   .mouthHeight = -0.42f,
                   .mouthSize = 1.15f,
                   .browWidth = 0.10f};
    design.faceCentre = {0, 0.19f, 0.02f};
    return design;
}

// A nimble fox whose tail is as big as the body.
CharacterDesign DesignFenna() {
    CharacterDesign design{.name = "Fenna"};
    design.plan = {.legLength = 0.23f,
                   .hipWidth = 0.085f,
                   .torsoLength = 0.28f,
                   .shoulderWidth = 0.115f,
                   .shoulderDrop = 0.068f,
                   .armLength = 0.31f,
                   .armDrop = 66,
                   .earBase = {0.17f, 0.44f, 0},
                   .topBase = {0, 0.45f, 0},
                   .tailBase = {0, 0.02f, -0.13f},
                   .tailTip = {-0.36f, 0.10f, -0.30f}};
    const Skeleton s = BuildSkeleton(design.plan);
    const vec3 neck = s[Bone::Head], hips = s[Bone::Hips];

    Layer head{.name = "Head", .colour = 0xff8412, .carriesFace = true, .detail = 1.4f};
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.25f, 0), {0.295f, 0.26f, 0.255f}));
    head.AddPair(FlatCone(Bone::Head, neck + vec3(0.165f, 0.40f, -0.01f), neck + vec3(0.275f, 0.73f, -0.02f), 0.13f,
                          0.016f, 1.6f, Bone::EarL));
    Layer cheeks{.name = "Cheeks", .colour = 0xfff6e6, .carriesFace = true, .detail = 1.3f};
    cheeks.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.11f, 0.095f), {0.23f, 0.12f, 0.20f}));
    cheeks.AddPair(RoundCone(Bone::Head, neck + vec3(0.15f, 0.13f, 0.05f), neck + vec3(0.385f, 0.11f, 0.0f), 0.11f,
                             0.012f, 0.04f));
    Layer innerEars{.name = "InnerEars", .colour = 0xfff6e6, .detail = 0.8f};
    innerEars.AddPair(FlatCone(Bone::EarL, neck + vec3(0.185f, 0.46f, 0.05f), neck + vec3(0.253f, 0.65f, 0.022f),
                               0.066f, 0.012f, 1.6f));
    Layer nose{.name = "Nose", .colour = 0x3a1d2e, .detail = 3.0f};
    nose.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.175f, 0.297f), {0.040f, 0.029f, 0.03f}));

    Layer trunk{.name = "Trunk", .colour = 0xff8412, .detail = 0.85f};
    AddTorso(trunk, s, {0.155f, 0.13f, 0.14f}, {0.115f, 0.12f, 0.11f});
    AddLegs(trunk, s, 0.09f, 0.078f);
    Layer belly = CopyOf(trunk, "Belly", 0xfff6e6, 0.014f);
    belly.Keep(Ellipsoid(Bone::Hips, hips + vec3(0, 0.10f, 0.15f), {0.10f, 0.17f, 0.14f}));
    AddSleeves(trunk, s, 0.068f, 0.064f, 0.9f);
    Layer tail{.name = "Tail", .colour = 0xff8412};
    tail.AddTube(Bone::Tail,
                 From(hips, {{0, 0.02f, -0.10f, 0.05f},
                             {-0.17f, -0.02f, -0.26f, 0.105f},
                             {-0.36f, 0.08f, -0.32f, 0.15f},
                             {-0.48f, 0.28f, -0.30f, 0.145f},
                             {-0.46f, 0.49f, -0.26f, 0.085f},
                             {-0.37f, 0.64f, -0.25f, 0.012f}}),
                 Bone::TailTip);
    Layer tailTip = CopyOf(tail, "TailTip", 0xfff6e6, 0.010f);
    tailTip.Keep(HalfSpace(hips + vec3(-0.47f, 0.38f, 0), {0.35f, -1, 0}));
    Layer gloves{.name = "Gloves", .colour = 0x5a2a3a, .detail = 0.85f};
    AddHands(gloves, s, 0.083f, 0.084f);
    AddShoes(gloves, s, {0.095f, 0.085f, 0.145f});
    Layer scarf{.name = "Scarf", .colour = 0x3a55d9};
    scarf.Add(Torus(Bone::Chest, neck + vec3(0, -0.03f, 0.01f), 0.115f, 0.055f, {8, 0, 0}));
    scarf.Add(FlatCone(Bone::Chest, neck + vec3(0.07f, -0.06f, 0.135f), neck + vec3(0.10f, -0.22f, 0.165f), 0.045f,
                       0.058f, 1.8f));

    design.layers = {head, cheeks, innerEars, nose, trunk, belly, tail, tailTip, gloves, scarf};
    design.face = {.iris = 0x1f9f72,
                   .brow = 0x6b2405,
                   .eyeSpacing = 0.38f,
                   .eyeHeight = 0.15f,
                   .eyeSize = {0.25f, 0.32f},
                   .mouthHeight = -0.45f,
                   .mouthSize = 0.9f,
                   .lashes = true,
                   .fangs = true};
    design.faceCentre = {0, 0.21f, 0};
    return design;
}

// A small rabbit with very long ears, one of them folded.
CharacterDesign DesignMomo() {
    CharacterDesign design{.name = "Momo"};
    design.plan = {.legLength = 0.17f,
                   .hipWidth = 0.10f,
                   .torsoLength = 0.27f,
                   .shoulderWidth = 0.125f,
                   .shoulderDrop = 0.066f,
                   .armLength = 0.30f,
                   .armDrop = 66,
                   .restingElbow = 100,
                   .earBase = {0.11f, 0.46f, 0},
                   .topBase = {0, 0.45f, 0},
                   .tailBase = {0, 0.05f, -0.18f},
                   .tailTip = {0, 0.08f, -0.26f}};
    const Skeleton s = BuildSkeleton(design.plan);
    const vec3 neck = s[Bone::Head], hips = s[Bone::Hips];

    Layer head{.name = "Head", .colour = 0xf7f1ff, .carriesFace = true, .detail = 1.3f};
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.255f, 0), {0.275f, 0.25f, 0.25f}));
    head.AddPair(Ellipsoid(Bone::Head, neck + vec3(0.13f, 0.14f, 0.06f), {0.175f, 0.13f, 0.165f}, 0.08f));
    head.AddTube(Bone::Head,
                 From(neck, {{0.10f, 0.44f, -0.02f, 0.06f},
                             {0.15f, 0.64f, -0.03f, 0.085f},
                             {0.19f, 0.86f, -0.04f, 0.085f},
                             {0.20f, 1.03f, -0.03f, 0.035f}}),
                 Bone::EarL);
    head.AddTube(Bone::Head,
                 From(neck, {{-0.10f, 0.44f, -0.02f, 0.06f},
                             {-0.17f, 0.65f, -0.03f, 0.08f},
                             {-0.28f, 0.78f, 0.00f, 0.074f},
                             {-0.43f, 0.73f, 0.03f, 0.08f},
                             {-0.51f, 0.57f, 0.04f, 0.035f}}),
                 Bone::EarR);
    Layer innerEarL = CopyOf(head, "InnerEarL", 0xff9db5, 0.012f),
          innerEarR = CopyOf(head, "InnerEarR", 0xff9db5, 0.012f);
    innerEarL.carriesFace = innerEarR.carriesFace = false;
    innerEarL.Keep(Ellipsoid(Bone::EarL, neck + vec3(0.172f, 0.78f, 0.06f), {0.05f, 0.19f, 0.09f}, 0, {0, 0, -8}));
    innerEarR.Keep(Ellipsoid(Bone::EarR, neck + vec3(-0.455f, 0.665f, 0.13f), {0.048f, 0.105f, 0.09f}, 0, {0, 0, -24}));
    Layer nose{.name = "Nose", .colour = 0xff6f8e, .detail = 3.0f};
    nose.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.195f, 0.252f), {0.034f, 0.025f, 0.024f}));

    Layer trunk{.name = "Trunk", .colour = 0xf7f1ff, .detail = 0.85f};
    AddTorso(trunk, s, {0.185f, 0.14f, 0.165f}, {0.12f, 0.12f, 0.115f});
    AddLegs(trunk, s, 0.10f, 0.085f);
    Layer dungarees = CopyOf(trunk, "Dungarees", 0xe8352e, 0.018f);
    // The cut rises towards the front, which leaves a bib.
    dungarees.Keep(HalfSpace(hips + vec3(0, 0.10f, 0), {0, 1, -0.75f})).CutBelow(s[Bone::FootL].y + 0.035f);
    Layer straps = CopyOf(trunk, "Straps", 0xe8352e, 0.016f);
    straps.Carve(Ellipsoid(Bone::Chest, hips + vec3(0, 0.20f, 0), {0.052f, 0.4f, 0.4f}));
    straps.Keep(Ellipsoid(Bone::Chest, hips + vec3(0, 0.20f, 0), {0.098f, 0.25f, 0.3f}))
        .Keep(HalfSpace(hips + vec3(0, 0.085f, 0), {0, -1, 0.75f}));
    Layer buttons{.name = "Buttons", .colour = 0xffd23d, .detail = 3.5f};
    buttons.AddPair(Ellipsoid(Bone::Spine, hips + vec3(0.075f, 0.165f, 0.145f), vec3(0.030f)));
    AddSleeves(trunk, s, 0.07f, 0.072f);
    AddHands(trunk, s, 0.084f, 0.07f);
    Layer feet{.name = "Feet", .colour = 0xf7f1ff, .detail = 0.85f};
    feet.Add(Ellipsoid(Bone::Tail, hips + vec3(0, 0.06f, -0.23f), vec3(0.085f), 0.0f));
    AddShoes(feet, s, {0.105f, 0.085f, 0.20f});

    design.layers = {head, innerEarL, innerEarR, nose, trunk, dungarees, straps, buttons, feet};
    design.face = {.iris = 0x7a3fb8,
                   .brow = 0x54427f,
                   .eyeSpacing = 0.39f,
                   .eyeHeight = 0.13f,
                   .eyeSize = {0.265f, 0.35f},
                   .mouthHeight = -0.42f,
                   .mouthSize = 0.9f,
                   .bigFrontTeeth = true};
    design.faceCentre = {0, 0.215f, 0};
    return design;
}

// An egg-shaped penguin in a woolly hat.
CharacterDesign DesignPingo() {
    CharacterDesign design{.name = "Pingo"};
    design.plan = {.ankleHeight = 0.06f,
                   .legLength = 0.12f,
                   .hipWidth = 0.12f,
                   .torsoLength = 0.36f,
                   .shoulderWidth = 0.215f,
                   .shoulderDrop = 0.05f,
                   .armLength = 0.32f,
                   .armDrop = 62,
                   .topBase = {0, 0.59f, -0.04f},
                   .tailBase = {0, 0.0f, -0.24f},
                   .tailTip = {0, 0.0f, -0.36f}};
    const Skeleton s = BuildSkeleton(design.plan);
    const vec3 neck = s[Bone::Head], hips = s[Bone::Hips];

    Layer coat{.name = "Coat", .colour = 0x27305e, .carriesFace = true, .detail = 1.2f};
    coat.Add(Ellipsoid(Bone::Hips, hips + vec3(0, 0.09f, 0), {0.285f, 0.20f, 0.255f}, 0.1f));
    coat.Add(Ellipsoid(Bone::Spine, hips + vec3(0, 0.18f, 0), {0.275f, 0.20f, 0.25f}, 0.1f));
    coat.Add(Ellipsoid(Bone::Chest, hips + vec3(0, 0.29f, 0), {0.25f, 0.18f, 0.225f}, 0.1f));
    coat.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.22f, 0), {0.275f, 0.25f, 0.25f}, 0.12f));
    Layer belly = CopyOf(coat, "Belly", 0xffffff, 0.014f);
    belly.carriesFace = false;
    belly.Keep(Ellipsoid(Bone::Hips, hips + vec3(0, 0.12f, 0.25f), {0.20f, 0.20f, 0.24f}));
    Layer mask{.name = "Mask", .colour = 0xffffff, .carriesFace = true, .detail = 1.3f};
    mask.AddPair(Ellipsoid(Bone::Head, neck + vec3(0.10f, 0.235f, 0.05f), {0.148f, 0.155f, 0.213f}, 0.03f));
    mask.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.13f, 0.06f), {0.19f, 0.12f, 0.20f}, 0.06f));
    const vec3 shoulder = s[Bone::ArmL], along = RestArmDirection();
    coat.AddPair(FlatCone(Bone::ArmL, shoulder, shoulder + along * 0.16f, 0.085f, 0.095f, 1.5f));
    coat.AddPair(
        FlatCone(Bone::ForearmL, shoulder + along * 0.16f, shoulder + along * 0.36f, 0.095f, 0.04f, 1.5f, Bone::HandL));
    coat.Add(RoundCone(Bone::Tail, hips + vec3(0, 0.0f, -0.20f), hips + vec3(0, 0.02f, -0.36f), 0.08f, 0.02f, 0.05f));
    Layer beak{.name = "Beak", .colour = 0xff9a1f, .detail = 1.3f};
    beak.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.165f, 0.280f), {0.058f, 0.034f, 0.062f}));
    AddShoes(beak, s, {0.12f, 0.065f, 0.17f});
    Layer hat{.name = "Hat", .colour = 0x37b6f2, .detail = 1.3f};
    hat.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.40f, -0.035f), {0.238f, 0.205f, 0.225f}));
    Layer rim{.name = "Rim", .colour = 0xffffff, .detail = 1.2f};
    rim.Add(Torus(Bone::Head, neck + vec3(0, 0.375f, -0.02f), 0.226f, 0.050f, {-10, 0, 0}));
    rim.Add(Ellipsoid(Bone::Top, neck + vec3(0, 0.665f, -0.05f), vec3(0.098f), 0.0f));

    design.layers = {coat, belly, mask, beak, hat, rim};
    design.face = {.iris = 0x2d3a80,
                   .brow = 0x27305e,
                   .eyeSpacing = 0.34f,
                   .eyeHeight = 0.07f,
                   .eyeSize = {0.215f, 0.28f},
                   .mouthHeight = -0.46f,
                   .mouthSize = 0.8f};
    design.faceCentre = {0, 0.19f, 0};
    return design;
}

// A little dinosaur with a crest and a heavy tail.
CharacterDesign DesignRexi() {
    CharacterDesign design{.name = "Rexi"};
    design.plan = {.legLength = 0.19f,
                   .hipWidth = 0.12f,
                   .torsoLength = 0.33f,
                   .shoulderWidth = 0.135f,
                   .shoulderDrop = 0.078f,
                   .armLength = 0.29f,
                   .armDrop = 66,
                   .restingElbow = 85,
                   .topBase = {0, 0.44f, -0.05f},
                   .tailBase = {0, 0.0f, -0.16f},
                   .tailTip = {0.40f, -0.02f, -0.38f}};
    const Skeleton s = BuildSkeleton(design.plan);
    const vec3 neck = s[Bone::Head], hips = s[Bone::Hips];

    Layer head{.name = "Head", .colour = 0x12a594, .carriesFace = true, .detail = 1.4f};
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.27f, -0.02f), {0.265f, 0.245f, 0.25f}));
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.13f, 0.09f), {0.285f, 0.14f, 0.21f}, 0.12f));

    Layer trunk{.name = "Trunk", .colour = 0x12a594, .detail = 0.85f};
    AddTorso(trunk, s, {0.225f, 0.17f, 0.20f}, {0.14f, 0.13f, 0.135f});
    AddLegs(trunk, s, 0.12f, 0.10f);
    Layer belly = CopyOf(trunk, "Belly", 0xfff0a8, 0.014f);
    belly.Keep(Ellipsoid(Bone::Hips, hips + vec3(0, 0.10f, 0.20f), {0.145f, 0.22f, 0.20f}));
    trunk.AddTube(Bone::Tail,
                  From(hips, {{0, 0.03f, -0.10f, 0.16f},
                              {0.17f, -0.04f, -0.29f, 0.14f},
                              {0.38f, -0.03f, -0.37f, 0.10f},
                              {0.56f, 0.10f, -0.35f, 0.06f},
                              {0.63f, 0.28f, -0.31f, 0.02f}}),
                  Bone::TailTip);
    AddSleeves(trunk, s, 0.072f, 0.07f);
    AddHands(trunk, s, 0.082f, 0.068f);
    AddShoes(trunk, s, {0.12f, 0.09f, 0.165f});
    Layer plates{.name = "Plates", .colour = 0xffc53a, .detail = 0.9f};
    const struct {
        Bone bone;
        vec3 base, tip;
        float radius;
    } spikes[] = {{Bone::Top, neck + vec3(0, 0.44f, 0.10f), neck + vec3(0, 0.62f, 0.09f), 0.085f},
                  {Bone::Top, neck + vec3(0, 0.46f, -0.08f), neck + vec3(0, 0.74f, -0.16f), 0.115f},
                  {Bone::Head, neck + vec3(0, 0.32f, -0.23f), neck + vec3(0, 0.45f, -0.44f), 0.095f},
                  {Bone::Chest, neck + vec3(0, -0.08f, -0.12f), neck + vec3(0, 0.01f, -0.29f), 0.08f},
                  {Bone::Tail, hips + vec3(0.10f, 0.08f, -0.24f), hips + vec3(0.12f, 0.25f, -0.35f), 0.08f},
                  {Bone::Tail, hips + vec3(0.30f, 0.05f, -0.36f), hips + vec3(0.28f, 0.22f, -0.42f), 0.068f},
                  {Bone::TailTip, hips + vec3(0.48f, 0.09f, -0.37f), hips + vec3(0.43f, 0.25f, -0.40f), 0.052f}};
    for (const auto& spike : spikes)
        plates.Add(RoundCone(spike.bone, spike.base, spike.tip, spike.radius, 0.018f, 0.0f));

    design.layers = {head, trunk, belly, plates};
    design.face = {.iris = 0x8a4a10,
                   .brow = 0x0a4a48,
                   .eyeSpacing = 0.37f,
                   .eyeHeight = 0.26f,
                   .eyeSize = {0.25f, 0.32f},
                   .mouthHeight = -0.40f,
                   .mouthSize = 1.3f,
                   .fangs = true,
                   .nostrils = true};
    design.faceCentre = {0, 0.22f, 0};
    return design;
}

}  // namespace tovrik
