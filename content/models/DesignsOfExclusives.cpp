/*
 * Describes three more characters as data, each built by a function of its own that depends on
 * none of the others. A plan of proportions becomes a skeleton, whose neck and hip joints anchor
 * solids tied to bones. These are collected in coloured layers, recoloured by patches, and at the
 * end sorted into the pieces of the design beside the settings of the face. Much of the work is
 * done by cutting: half spaces and slabs shape the box head, the pumpkin's grooves, the cape and
 * the bands of the horn.
 */
#include "BodyParts.h"

namespace tovrik {

// Points are relative to the neck or to the hips, in metres.
using glm::vec3;

// A tin robot with a box for a head.
CharacterDesign DesignVolto() {
    CharacterDesign design{.name = "Volto"};
    // No ear or tail joints are given, as no shape here uses their bones. The top joint at y 0.50
    // is also the foot of the antenna and should stay there.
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
    Layer head{.name = "Head", .colour = tin, .carriesFace = true};
    const vec3 middle = neck + vec3(0, 0.255f, 0);
    // The radii must stay larger than the distances of the planes below, or a side would not be
    // cut flat. The corners of the box lie outside the ellipsoid, which is what rounds them.
    head.Add(Ellipsoid(Bone::Head, middle, {0.37f, 0.315f, 0.32f}));
    for (float side : {-1.0f, 1.0f}) {
        // The normal points outwards and the side behind it is kept. Both signs of side together
        // cut a box 59 cm wide, 47 cm high and 47 cm deep.
        head.Keep(HalfSpace(middle + vec3(0.295f * side, 0, 0), {side, 0, 0}), 0.06f);
        head.Keep(HalfSpace(middle + vec3(0, 0.235f * side, 0), {0, side, 0}), 0.06f);
        head.Keep(HalfSpace(middle + vec3(0, 0, 0.235f * side), {0, 0, side}), 0.06f);
    }
    Layer screen{.name = "Screen", .colour = 0xeafcff, .fillet = 0, .carriesFace = true};
    screen.Add(Ellipsoid(Bone::Head, middle + vec3(0, 0, 0.12f), {0.262f, 0.212f, 0.20f}));
    // The ellipsoid would bulge out to z 0.32. Cut at 0.255, it becomes a flat pane standing 2 cm
    // in front of the head, whose front is at 0.235.
    screen.Keep(HalfSpace(middle + vec3(0, 0, 0.255f), {0, 0, 1}));
    Layer bolts{.name = "Bolts", .colour = red};
    bolts.AddPair(RoundCone(Bone::Head, middle + vec3(0.27f, 0, 0), middle + vec3(0.345f, 0, 0), 0.085f, 0.062f, 0));
    // This bolt straddles the top of the head at y 0.49 and stays fixed to the head, while the
    // antenna in it is tied to the top bone and can swing.
    bolts.Add(RoundCone(Bone::Head, neck + vec3(0, 0.46f, 0), neck + vec3(0, 0.51f, 0), 0.085f, 0.055f, 0));
    Layer antenna{.name = "Antenna", .colour = 0x5b6a94, .detail = 1.4f};
    antenna.Add(RoundCone(Bone::Top, neck + vec3(0, 0.50f, 0), neck + vec3(0, 0.70f, 0), 0.024f, 0.020f, 0));
    Layer lamps{.name = "Lamps", .colour = lamp, .detail = 1.3f};
    // The lamp's lower edge is at y 0.68 and the antenna ends at 0.70, so the rod runs into the
    // lamp without a gap.
    lamps.Add(Ellipsoid(Bone::Top, neck + vec3(0, 0.75f, 0), vec3(0.070f), 0));

    constexpr uint32_t steel = 0x5b6a94;
    Layer trunk{.name = "Trunk", .colour = tin};
    trunk.Add(RoundCone(Bone::Spine, hips + vec3(0, 0.07f, 0), hips + vec3(0, 0.21f, 0), 0.185f, 0.190f, 0.05f));
    Patch belt{.colour = red, .thickness = Cloth}, seat{.colour = steel};
    // The belt reaches 3 cm below the hips and so overlaps the seat. It comes after the seat in
    // the list of patches.
    belt.CutAbove(hips.y + 0.045f).CutBelow(hips.y - 0.03f);
    seat.CutAbove(hips.y);
    trunk.patches = {seat, belt};
    Layer gauge{.name = "Gauge", .colour = lamp, .fillet = 0, .detail = 1.4f};
    // The trunk is about 0.188 m in radius here, and the gauge reaches z 0.207, so about 2 cm of
    // it stands out.
    gauge.Add(Ellipsoid(Bone::Spine, hips + vec3(0, 0.155f, 0.165f), {0.072f, 0.072f, 0.042f}, 0));
    // One set of sizes serves all three limb calls, which keeps wrists and hands matched. Hips and
    // chest are left out because the trunk is built by hand above.
    const BodyShape shape{.thigh = 0.072f,
                          .shin = 0.070f,
                          .shoulder = 0.062f,
                          .wrist = 0.060f,
                          .hand = 0.092f,
                          .shoe = {0.115f, 0.09f, 0.16f}};
    Layer limbs{.name = "Limbs", .colour = steel, .detail = 1.35f};
    AddArms(limbs, s, shape);
    AddHands(limbs, s, shape);
    AddLegs(limbs, s, shape);
    Patch gloves{.colour = red, .thickness = Cloth}, boots{.colour = red}, cuffs{.colour = red, .thickness = Cloth};
    gloves.Carve(BetweenWrists(s, 0.035f));
    boots.CutAbove(s[Bone::FootL].y + 0.07f);
    // The cuffs span 4.5 to 8.5 cm above the ankle joint and the boots end at 7 cm, so the cuffs
    // cover the upper edge of the boots.
    cuffs.CutAbove(s[Bone::FootL].y + 0.085f).CutBelow(s[Bone::FootL].y + 0.045f);
    limbs.patches = {gloves, boots, cuffs};
    Layer shoulders{.name = "Shoulders", .colour = red};
    // The caps sit 1.5 cm outside the joint and are larger than the arm's 0.062, so they hide
    // where it meets the trunk. Tied to the arm bone, they turn with it.
    shoulders.AddPair(Ellipsoid(Bone::ArmL, s[Bone::ArmL] + vec3(0.015f, 0, 0), vec3(0.092f)));

    design.pieces = {{head, screen, bolts, antenna, lamps}, {trunk, gauge, limbs, shoulders}};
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
    Layer head{.name = "Head", .colour = 0xff7614, .carriesFace = true};
    const vec3 middle = neck + vec3(0, 0.235f, 0);
    head.Add(Ellipsoid(Bone::Head, middle + vec3(0, 0, 0.035f), {0.245f, 0.235f, 0.255f}));
    for (float degrees : {52.0f, 92.0f, 130.0f}) {
        // Angles are counted from the front, so 0 points along z to the face and 90 to the side at
        // positive x.
        const vec3 out{glm::sin(glm::radians(degrees)), 0, glm::cos(glm::radians(degrees))};
        // The three angles, each with its mirror image, give six ribs. With the front one and the
        // back one the pumpkin has eight.
        head.AddPair(Ellipsoid(Bone::Head, middle + out * 0.195f, {0.135f, 0.232f, 0.135f}, 0.010f));
    }
    // The rib at the back lies on the middle plane, so it is added once and not as a pair.
    head.Add(Ellipsoid(Bone::Head, middle + vec3(0, 0, -0.185f), {0.135f, 0.232f, 0.135f}, 0.010f));
    // The grooves between them are darker.
    for (float degrees : {36.0f, 72.0f, 111.0f, 155.0f}) {
        // The angles 72, 111 and 155 lie halfway between neighbouring ribs, as 72 does between 52
        // and 92. The first is 36 and not 26, to make room for the wide front. Moving a rib means
        // moving its grooves.
        const float angle = glm::radians(degrees);
        for (float side : {-1.0f, 1.0f}) {
            Patch groove{.colour = 0xea650c};
            // The normal is at right angles to the groove's direction, so the slab is an upright
            // sheet through the middle of the head, 2 cm thick.
            groove.Keep(Slab(middle, {glm::cos(angle) * side, 0, -glm::sin(angle)}, 0.010f));
            // The sheet also leaves the head on the far side, where no ribs meet. This half space
            // keeps only the half that faces the groove's own direction.
            groove.Keep(HalfSpace(middle, {-glm::sin(angle) * side, 0, -glm::cos(angle)}));
            head.patches.push_back(groove);
        }
    }
    Layer stem{.name = "Stem", .colour = leaf, .detail = 1.4f};
    // The stem starts at y 0.43, below the top of the ribs at about 0.47, so its foot is buried.
    // The last points bend it towards positive x.
    stem.AddTube(
        Bone::Top,
        From(neck,
             {{0, 0.43f, 0, 0.085f}, {0.01f, 0.53f, 0, 0.048f}, {0.06f, 0.63f, 0, 0.044f}, {0.14f, 0.67f, 0, 0.050f}}));
    // The three leaves are spaced unevenly around the stem, so they are added one by one and not
    // in pairs.
    for (float degrees : {-70.0f, 25.0f, 150.0f}) {
        const vec3 out{glm::sin(glm::radians(degrees)), 0, glm::cos(glm::radians(degrees))};
        stem.Add(RoundCone(Bone::Top, neck + vec3(0, 0.46f, 0) + out * 0.05f, neck + vec3(0, 0.45f, 0) + out * 0.19f,
                           0.050f, 0.012f, 0.02f));
    }

    Layer body{.name = "Body", .colour = 0xfff3dc, .detail = 1.35f};
    AddBody(body, s,
            {.hips = {0.150f, 0.12f, 0.135f},
             .chest = {0.118f, 0.12f, 0.115f},
             .thigh = 0.078f,
             .shin = 0.072f,
             .shoulder = 0.070f,
             .wrist = 0.062f,
             .hand = 0.086f,
             .shoe = {0.10f, 0.085f, 0.165f}});
    const float ankle = s[Bone::FootL].y;
    Patch suit{.colour = cloth, .thickness = Cloth}, boots{.colour = 0x241542}, soles{.colour = leaf};
    // The suit has no upper limit by height. Keeping what lies between the wrists leaves the hands
    // in the colour of the body.
    suit.CutBelow(ankle + 0.045f).Keep(BetweenWrists(s));
    // This opening at the front lets the pale body show through as a shirt.
    suit.Carve(Ellipsoid(Bone::Spine, hips + vec3(0, 0.17f, 0.20f), {0.085f, 0.17f, 0.16f}));
    boots.CutAbove(ankle + 0.05f);
    // The soles are cut at a fixed height, not one counted from the ankle joint like the boots, so
    // a change to the ankle does not move them.
    soles.CutAbove(0.026f);
    body.patches = {boots, soles, suit};
    Layer cape{.name = "Cape", .colour = 0x8b3fd1, .detail = 1.1f};
    // Both cones share the point 10 cm above the hips and the radius 0.20 there, so the cape runs
    // on without a step while its halves follow different bones. Change that point in both.
    cape.Add(
        RoundCone(Bone::Chest, neck + vec3(0, -0.08f, -0.03f), hips + vec3(0, 0.10f, -0.08f), 0.13f, 0.20f, 0.05f));
    cape.Add(
        RoundCone(Bone::Spine, hips + vec3(0, 0.10f, -0.08f), hips + vec3(0, -0.10f, -0.12f), 0.20f, 0.24f, 0.05f));
    // The tilted plane keeps only the back: its edge is at z -0.075 beside the hips and at -0.045
    // a quarter of a metre higher. The cones would end in a round bottom, which the second cut
    // turns into a straight hem 16 cm below the hips.
    cape.Keep(HalfSpace(hips + vec3(0, 0, -0.075f), {0, -0.12f, 1})).CutBelow(hips.y - 0.16f);
    Layer collar{.name = "Collar", .colour = leaf};
    collar.Add(Torus(Bone::Chest, neck + vec3(0, -0.02f, 0.01f), 0.112f, 0.052f, {10, 0, 0}));
    // Two cones that widen from 0.022 to 0.048 away from the middle form a bow in front of the
    // collar.
    collar.AddPair(RoundCone(Bone::Chest, neck + vec3(0.02f, -0.055f, 0.165f), neck + vec3(0.105f, -0.06f, 0.165f),
                             0.022f, 0.048f, 0.01f));

    // The cape is a piece of its own, apart from the body it hangs on.
    design.pieces = {{head, stem}, {body, collar}, {cape}};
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
    // The index of a colour is also the index of its lock in the mane and in the tail.
    constexpr uint32_t strands[] = {0xff6fb5, 0xffd95a, 0x9a6bff};

    Layer head{.name = "Head", .colour = coat, .carriesFace = true};
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.255f, 0), {0.275f, 0.25f, 0.25f}));
    head.AddPair(FlatCone(Bone::Head, neck + vec3(0.16f, 0.42f, -0.03f), neck + vec3(0.235f, 0.62f, -0.04f), 0.085f,
                          0.030f, 1.5f, Bone::EarL));
    Layer muzzle{.name = "Muzzle", .colour = 0xffe3f1, .fillet = 0.03f, .carriesFace = true};
    muzzle.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.12f, 0.12f), {0.205f, 0.125f, 0.175f}));
    Layer horn{.name = "Horn", .colour = gold, .detail = 1.4f};
    // The two ends are named because the bands below are placed along the same line.
    const vec3 foot = neck + vec3(0, 0.47f, 0.11f), tip = neck + vec3(0, 0.80f, 0.17f);
    horn.Add(RoundCone(Bone::Top, foot, tip, 0.070f, 0.014f, 0));
    // Slanting bands of a lighter colour look like its twist.
    for (float along : {0.22f, 0.42f, 0.62f, 0.82f}) {
        Patch band{.colour = 0xfff0a0};
        // The bands are measured along the horn, so 0.22 lies at y 0.543. The 0.18 in the normal
        // matches the horn's forward lean of 6 cm in 33, and the 0.35 tips each band sideways by
        // about 19 degrees; without it they would be plain rings.
        band.Keep(Slab(glm::mix(foot, tip, along), {0.35f, 1, 0.18f}, 0.014f));
        horn.patches.push_back(band);
    }
    // The mane falls over the forehead to one side and down the back of the neck.
    Layer manes[3], tailLocks[3];
    // Each lock ends in a thin point and falls towards negative x, while the tail below swings to
    // positive x. The locks have three or four points, which is why they are vectors.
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
        // The assignment replaces the whole layer, so it has to come before AddTube, or the tube
        // would be lost.
        manes[i] = {.name = "Mane" + std::to_string(i + 1), .colour = strands[i]};
        manes[i].AddTube(Bone::Head, From(neck, locks[i]));
        tailLocks[i] = {.name = "Tail" + std::to_string(i + 1), .colour = strands[i]};
        // The tail locks run from one tail bone to the next and can bend, while the mane follows
        // the head alone.
        tailLocks[i].AddTube(Bone::Tail, From(hips, tails[i]), Bone::TailTip);
    }

    Layer body{.name = "Body", .colour = coat, .detail = 1.35f};
    AddBody(body, s,
            {.hips = {0.175f, 0.14f, 0.155f},
             .chest = {0.122f, 0.125f, 0.135f},
             .thigh = 0.094f,
             .shin = 0.082f,
             .shoulder = 0.068f,
             .wrist = 0.060f,
             .hand = 0.084f,
             .shoe = {0.10f, 0.085f, 0.145f}});
    Patch belly{.colour = 0xffe3f1}, hooves{.colour = gold}, gloves{.colour = gold, .thickness = Cloth};
    belly.Keep(Ellipsoid(Bone::Hips, hips + vec3(0, 0.10f, 0.17f), {0.11f, 0.165f, 0.15f}));
    hooves.CutAbove(s[Bone::FootL].y + 0.03f);
    gloves.Carve(BetweenWrists(s, 0.03f));
    body.patches = {belly, hooves, gloves};

    // The locks are split by what they hang on, so both pieces contain layers in all three strand
    // colours.
    design.pieces = {{head, muzzle, horn, manes[0], manes[1], manes[2]},
                     {body, tailLocks[0], tailLocks[1], tailLocks[2]}};
    design.face = {.iris = 0x8a45d6,
                   .brow = 0x8a3a78,
                   .eyeSpacing = 0.38f,
                   .eyeHeight = 0.17f,
                   .eyeSize = {0.25f, 0.32f},
                   .mouthHeight = -0.44f,
                   .mouthSize = 0.95f,
                   .lashes = true,
                   .nostrils = true};
    // The face centre is 5 cm below the centre of the head ellipsoid, between it and the muzzle at
    // y 0.12.
    design.faceCentre = {0, 0.205f, 0};
    return design;
}

}  // namespace tovrik
