/*
 * Builds three whole figures out of soft shapes. Each function fills a body plan, lets
 * BuildSkeleton turn it into joint positions, and places shapes in layers at offsets from those
 * joints, so the shapes follow when the proportions change. The sequence of calls matters, because
 * a cut trims only what its layer already holds, and a copied layer takes only the shapes its
 * source has at that moment. The finished layers are copied into pieces at the end, next to the
 * settings for the face.
 */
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
    // The joints are worked out from the plan as it stands here. Changing the plan further down
    // would leave the shapes placed for the old proportions.
    const Skeleton s = BuildSkeleton(design.plan);
    const vec3 neck = s[Bone::Head], hips = s[Bone::Hips], ankle = s[Bone::FootL];
    constexpr uint32_t pink = 0xff3f8e, skin = 0xffb98a;

    Layer head{.name = "Head", .colour = skin, .carriesFace = true};
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.25f, 0), {0.285f, 0.27f, 0.265f}));
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.12f, 0.03f), {0.215f, 0.14f, 0.205f}, 0.08f));
    // Copied before the ears and the nose are added, so the hair gets no bulges over them.
    Layer hair = CopyOf(head, "Hair", pink, 0.03f);
    hair.carriesFace = false;
    // The hair line is high in front, passes above the ears and is low at the back.
    hair.Keep(HalfSpace(neck + vec3(0, 0.27f, 0), {0, -1, 0.85f}));
    hair.Carve(Ellipsoid(Bone::Head, neck + vec3(0, 0.14f, 0.27f), {0.30f, 0.30f, 0.26f}));
    const vec3 crown = neck + vec3(0, 0.27f, -0.02f);
    // The degrees lean a spike sideways from straight up, and a negative back points it to the
    // rear. Both ends are measured from the crown: a length of 0.42 puts the centre of the tip 42
    // cm away, while the thick root, centred at 18 cm, starts within the hair. Spikes come after
    // the cuts, so neither the cuts nor the extra 3 cm of thickness apply to them.
    auto addSpike = [&](float degrees, float back, float length) {
        const float angle = glm::radians(degrees);
        const vec3 direction = glm::normalize(vec3(glm::sin(angle), glm::cos(angle), back));
        // Steep spikes move with Top, flatter ones stay with Head: 0 and 43 degrees pass the test,
        // 62 and 84 don't.
        const Bone bone = std::abs(degrees) < 60 ? Bone::Top : Bone::Head;
        hair.Add(RoundCone(bone, crown + direction * 0.18f, crown + direction * length, 0.115f, 0.014f, 0.05f));
    };
    for (float side : {-1.0f, 1.0f}) {
        addSpike(84 * side, -0.05f, 0.42f);
        addSpike(43 * side, 0.12f, 0.50f);
        addSpike(62 * side, -0.9f, 0.46f);
    }
    addSpike(0, 0.16f, 0.57f);
    addSpike(0, -0.75f, 0.52f);
    hair.AddPair(RoundCone(Bone::Head, neck + vec3(0.24f, 0.34f, 0.05f), neck + vec3(0.272f, 0.215f, 0.09f), 0.06f,
                           0.020f, 0.03f));
    head.AddPair(Ellipsoid(Bone::Head, neck + vec3(0.292f, 0.19f, 0.0f), {0.044f, 0.060f, 0.036f}, 0.02f));
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.195f, 0.272f), {0.036f, 0.032f, 0.034f}, 0.02f));
    // Three locks over the forehead.
    Piece skull{head, hair};
    const vec3 locks[][2] = {{{-0.17f, 0.50f, 0.16f}, {-0.20f, 0.405f, 0.20f}},
                             {{-0.05f, 0.50f, 0.16f}, {-0.065f, 0.405f, 0.255f}},
                             {{0.10f, 0.50f, 0.16f}, {0.10f, 0.405f, 0.245f}}};
    for (const auto& [root, tip] : locks) skull.push_back(LockOn(head, pink, neck + root, neck + tip, 0.095f));

    Layer body{.name = "Body", .colour = skin, .detail = 1.35f};
    AddBody(body, s,
            {.hips = {0.155f, 0.12f, 0.135f},
             .chest = {0.115f, 0.13f, 0.112f},
             .thigh = 0.080f,
             .shin = 0.074f,
             .shoulder = 0.070f,
             .wrist = 0.062f,
             .hand = 0.088f,
             .shoe = {0.105f, 0.09f, 0.16f}});
    Patch boots{.colour = pink}, cuffs{.colour = pink, .thickness = Cloth}, soles{.colour = 0xffffff};
    boots.CutAbove(ankle.y + 0.08f);
    // A band from 3.5 to 8.5 cm above the ankle, which hides the upper edge of the boots at 8 cm.
    cuffs.CutAbove(ankle.y + 0.085f).CutBelow(ankle.y + 0.035f);
    soles.CutAbove(0.026f);
    Patch trousers{.colour = 0xeceeff, .thickness = 0.002f}, shirt{.colour = 0xffffff, .thickness = 0.002f},
        jacket{.colour = 0x4148b8, .thickness = Cloth};
    // The trousers run 2 cm into the boots and 2 cm under the shirt, so no strip of skin shows at
    // either seam.
    trousers.CutAbove(hips.y + 0.08f).CutBelow(ankle.y + 0.06f);
    shirt.CutBelow(hips.y + 0.06f).Keep(BetweenWrists(s));
    jacket.CutBelow(hips.y + 0.045f).Keep(BetweenWrists(s));
    jacket.Carve(Ellipsoid(Bone::Chest, neck + vec3(0, -0.02f, 0.20f), {0.075f, 0.20f, 0.16f}));
    // Where patches overlap the later one wins. With the trousers at the end, they would paint
    // over the tops of the boots and the cuffs.
    body.patches = {trousers, boots, cuffs, soles, shirt, jacket};
    Layer scarf{.name = "Scarf", .colour = pink};
    // Turning the ring 12 degrees about x makes it dip in front, by 0.118 * sin 12 or about 2.5
    // cm.
    scarf.Add(Torus(Bone::Chest, neck + vec3(0, -0.03f, 0.01f), 0.118f, 0.046f, {12, 0, 0}));

    design.pieces = {skull, {body, scarf}};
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
    const vec3 neck = s[Bone::Head], hips = s[Bone::Hips], ankle = s[Bone::FootL];
    constexpr uint32_t skin = 0xa9623a, brown = 0x43213c, teal = 0x00b8b0;

    Layer head{.name = "Head", .colour = skin, .carriesFace = true};
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.25f, 0), {0.28f, 0.265f, 0.26f}));
    head.AddPair(Ellipsoid(Bone::Head, neck + vec3(0.09f, 0.13f, 0.05f), {0.165f, 0.125f, 0.17f}, 0.08f));
    Layer hair = CopyOf(head, "Hair", brown, 0.025f);
    hair.carriesFace = false;
    // Keeps what lies higher than 0.8 times z, counted from 23 cm above the neck. So 20 cm in
    // front the hair starts 39 cm above the neck, and 20 cm behind at only 7 cm.
    hair.Keep(HalfSpace(neck + vec3(0, 0.23f, 0), {0, -1, 0.8f}));
    hair.Carve(Ellipsoid(Bone::Head, neck + vec3(0, 0.14f, 0.27f), {0.30f, 0.27f, 0.26f}));
    head.AddPair(Ellipsoid(Bone::Head, neck + vec3(0.288f, 0.18f, 0.0f), {0.042f, 0.056f, 0.036f}, 0.02f));
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.19f, 0.262f), {0.036f, 0.03f, 0.032f}, 0.02f));
    Layer puffs{.name = "Puffs", .colour = brown};
    // Each puff is a small cloud.
    const vec3 puff = neck + vec3(0.39f, 0.47f, -0.04f);
    puffs.AddPair(Ellipsoid(Bone::EarL, puff, vec3(0.155f)));
    // Six smaller balls at 15, 75, 135 degrees and so on, 12.5 cm from the middle. With their
    // radius of 9.2 cm they reach 21.7 cm, about 6 cm past the large ball. Odd ones sit 3.1 cm
    // forward and even ones 2.5 cm back, so they don't form a flat ring.
    for (int i = 0; i < 6; ++i) {
        const float angle = glm::radians(60.0f * i + 15);
        puffs.AddPair(Ellipsoid(Bone::EarL,
                                puff + vec3(glm::cos(angle), glm::sin(angle), i % 2 ? 0.25f : -0.2f) * 0.125f,
                                vec3(0.092f), 0.03f));
    }
    Layer ties{.name = "Ties", .colour = teal};
    // The ring lies almost at earBase but belongs to the head, so it stays in place when a puff on
    // EarL swings. The -62 degrees about z point its hole outwards and up, towards the puff; the
    // mirror image gets the opposite angle.
    ties.AddPair(Torus(Bone::Head, neck + vec3(0.262f, 0.385f, -0.03f), 0.072f, 0.045f, {0, 0, -62}));

    const BodyShape shape{.thigh = 0.076f,
                          .shin = 0.072f,
                          .shoulder = 0.050f,
                          .wrist = 0.052f,
                          .hand = 0.080f,
                          .shoe = {0.10f, 0.09f, 0.15f}};
    Layer limbs{.name = "Limbs", .colour = skin, .detail = 1.35f};
    AddArms(limbs, s, shape);
    AddHands(limbs, s, shape);
    AddLegs(limbs, s, shape);
    Patch boots{.colour = teal}, cuffs{.colour = teal, .thickness = Cloth}, soles{.colour = 0xffffff};
    boots.CutAbove(ankle.y + 0.07f);
    cuffs.CutAbove(ankle.y + 0.085f).CutBelow(ankle.y + 0.040f);
    soles.CutAbove(0.026f);
    limbs.patches = {boots, cuffs, soles};
    Layer dress{.name = "Dress", .colour = 0xffd91f, .detail = 1.35f};
    dress.Add(Ellipsoid(Bone::Chest, hips + vec3(0, 0.21f, 0), {0.125f, 0.11f, 0.12f}, 0.06f));
    dress.Add(RoundCone(Bone::Spine, hips + vec3(0, 0.17f, 0), hips + vec3(0, 0.04f, 0), 0.105f, 0.18f, 0.06f));
    // Alone this would reach 18 cm below the hips. The cut that follows takes off the lowest 7 cm
    // and leaves an edge where the skirt is still about 24 cm wide to each side.
    dress.Add(Ellipsoid(Bone::Hips, hips + vec3(0, -0.05f, 0), {0.275f, 0.13f, 0.25f}, 0.10f));
    dress.CutBelow(hips.y - 0.11f);
    dress.AddPair(Ellipsoid(Bone::ArmL, s[Bone::ArmL] + vec3(0.03f, -0.010f, 0), vec3(0.096f), 0.03f));
    Patch hem{.colour = 0xffffff, .thickness = Cloth};
    // Colours the last 5.5 cm above the cut at 11 cm below the hips. The two heights belong
    // together: raise the cut past this one and the hem is gone.
    hem.CutAbove(hips.y - 0.055f);
    dress.patches = {hem};

    // Limbs and dress are separate pieces, so the legs can step under the skirt without being
    // joined to it.
    design.pieces = {{head, hair, ties, puffs}, {limbs}, {dress}};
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
    constexpr uint32_t skin = 0xffc9a0, blue = 0x1f4fd8, gold = 0xffd23d;

    Layer head{.name = "Head", .colour = skin, .carriesFace = true};
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.23f, 0), {0.275f, 0.25f, 0.25f}));
    head.AddPair(Ellipsoid(Bone::Head, neck + vec3(0.28f, 0.20f, 0), {0.05f, 0.06f, 0.04f}, 0.02f));
    Patch hair{.colour = 0xf4f6ff, .thickness = Cloth};
    hair.CutAbove(neck.y + 0.24f).Keep(HalfSpace(neck + vec3(0, 0, -0.045f), {0, 0, 1}));
    head.patches = {hair};
    // Without a fillet the nose meets the face in a sharp crease, and SoftNormal shades it apart
    // from the other layers.
    Layer nose{.name = "Nose", .colour = 0xff9d7d, .fillet = 0, .detail = 1.8f};
    nose.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.17f, 0.255f), {0.062f, 0.052f, 0.062f}));
    Layer beard{.name = "Beard", .colour = 0xf4f6ff, .carriesFace = true};
    beard.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.06f, 0.085f), {0.25f, 0.115f, 0.195f}, 0.06f));
    beard.Add(
        RoundCone(Bone::Head, neck + vec3(0, 0.02f, 0.13f), neck + vec3(0.03f, -0.26f, 0.26f), 0.165f, 0.025f, 0.06f));
    beard.AddPair(RoundCone(Bone::Head, neck + vec3(0.15f, 0.05f, 0.08f), neck + vec3(0.25f, -0.11f, 0.14f), 0.10f,
                            0.022f, 0.04f));
    beard.AddPair(RoundCone(Bone::Head, neck + vec3(0.22f, 0.08f, 0.04f), neck + vec3(0.275f, 0.20f, 0.03f), 0.07f,
                            0.03f, 0.04f));
    Layer hat{.name = "Hat", .colour = blue, .detail = 1.2f};
    // The -9 degrees about x lift the front edge of the brim by 0.41 * sin 9, about 6.4 cm, and
    // lower the back. The band is tilted alike to stay parallel.
    hat.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.41f, -0.03f), {0.44f, 0.042f, 0.41f}, 0.03f, {-9, 0, 0}));
    // Each point is x, y, z and a radius. Five points make four spans of three cones, and the hold
    // passes from Head to Top along these 12 steps: Top has no share up to step 2 and the full
    // share from step 10. So the foot of the cone stays on the head while the bent tip swings.
    hat.AddTube(Bone::Head,
                From(neck, {{0, 0.43f, -0.04f, 0.235f},
                            {0, 0.64f, -0.06f, 0.155f},
                            {0.06f, 0.83f, -0.08f, 0.10f},
                            {0.20f, 0.93f, -0.07f, 0.062f},
                            {0.34f, 0.88f, -0.04f, 0.02f}}),
                Bone::Top);
    Layer band{.name = "Band", .colour = gold, .fillet = 0.03f};
    band.Add(Torus(Bone::Head, neck + vec3(0, 0.465f, -0.045f), 0.205f, 0.045f, {-9, 0, 0}));
    // This ball sits at the tip of the tube and needs the same bone, Top, or the tip would swing
    // away from it.
    band.Add(Ellipsoid(Bone::Top, neck + vec3(0.37f, 0.84f, -0.04f), vec3(0.055f)));

    const BodyShape shape{.thigh = 0.09f,
                          .shin = 0.09f,
                          .shoulder = 0.082f,
                          .wrist = 0.118f,
                          .hand = 0.088f,
                          .shoe = {0.105f, 0.085f, 0.175f}};
    Layer gown{.name = "Gown", .colour = blue, .detail = 1.35f};
    gown.Add(Ellipsoid(Bone::Chest, neck + vec3(0, -0.10f, 0), {0.15f, 0.13f, 0.14f}, 0.08f));
    gown.Add(RoundCone(Bone::Spine, neck + vec3(0, -0.15f, 0), hips, 0.14f, 0.20f, 0.08f));
    gown.Add(Ellipsoid(Bone::Hips, hips + vec3(0, -0.05f, 0), {0.275f, 0.15f, 0.245f}, 0.12f));
    AddArms(gown, s, shape);
    gown.CutBelow(hips.y - 0.115f).Keep(BetweenWrists(s, 0.0f));
    // The cuffs are copied while the hem has no cuts, so they take over just its colour and
    // thickness.
    Patch hem{.colour = gold, .thickness = Cloth}, cuffs = hem;
    hem.CutAbove(hips.y - 0.055f);
    // The gown ends at the limit for 0, and this removes what lies within the limit for 0.045. The
    // cuffs are the strip that remains between the two.
    cuffs.Carve(BetweenWrists(s, 0.045f));
    gown.patches = {hem, cuffs};
    Layer hands{.name = "Hands", .colour = skin};
    AddHands(hands, s, shape);
    Layer legs{.name = "Legs", .colour = 0x1a2a70};
    AddLegs(legs, s, shape);

    design.pieces = {{head, beard, nose, hat, band}, {gown, hands}, {legs}};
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
