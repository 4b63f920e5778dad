/*
 * Describes five characters as data: each function returns a CharacterDesign holding proportions,
 * coloured solids and face settings, and no state passes between the functions. The plan must be
 * filled first, because BuildSkeleton turns it into joint positions, and the shapes are then
 * placed from the neck and hip joints and tied to bones. Shapes are gathered in layers of one
 * colour, patches recolour parts of a layer, and finished layers are grouped into pieces. The face
 * comes last, as plain numbers that must agree with the head by hand.
 */
#include "BodyParts.h"

namespace tovrik {

// Points are relative to the neck or to the hips, in metres.
using glm::vec3;

// A broad, gentle bull.
CharacterDesign DesignBruno() {
    // Fields that an initializer leaves out here keep the defaults of their type, and those it
    // names must stay in the order in which the struct declares them.
    CharacterDesign design{.name = "Bruno"};
    // These offsets have to match the shapes further down. The ear joint at x 0.27, for example,
    // lies on the inner side of the ear ellipsoid centred at x 0.35, and a wider head would need
    // both to move.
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
    // Everything below reads its positions from this skeleton, so a change to the plan after this
    // call would leave the shapes where the old joints were.
    const Skeleton s = BuildSkeleton(design.plan);
    const vec3 neck = s[Bone::Head], hips = s[Bone::Hips];

    // Colours are written as red, green and blue with two hexadecimal digits each.
    constexpr uint32_t purple = 0xa065f0, dark = 0x43207f, rose = 0xf8d3ee;

    Layer head{.name = "Head", .colour = purple, .carriesFace = true};
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.23f, 0.02f), {0.30f, 0.26f, 0.255f}));
    Layer ears{.name = "Ears", .colour = purple, .fillet = 0.05f};
    // AddPair takes the shape on the positive x side, tied to the left bone, and supplies its
    // mirror image for the other side.
    ears.AddPair(
        Ellipsoid(Bone::EarL, neck + vec3(0.35f, 0.20f, -0.01f), {0.125f, 0.068f, 0.052f}, 0.02f, {0, 0, -18}));
    Patch innerEars{.colour = 0xf3a9d9};
    // The patch reaches from z -0.005 to 0.095 while the ear ends at 0.042, so only the front of
    // the ear is coloured. It shares the ear's turn of -18, and the two should change together.
    innerEars.Keep(Ellipsoid(Bone::EarL, neck + vec3(0.375f, 0.19f, 0.045f), {0.078f, 0.040f, 0.05f}, 0, {0, 0, -18}));
    // Patches have no counterpart to AddPair here, so the same patch is entered twice and the
    // second one is mirrored by hand. Only cuts[0], the single Keep above, is turned over; a
    // further cut on the inner ear would need its own Mirror.
    ears.patches = {innerEars, innerEars};
    ears.patches[1].cuts[0] = Mirror(ears.patches[1].cuts[0]);
    Layer muzzle{.name = "Muzzle", .colour = rose, .fillet = 0.03f, .carriesFace = true};
    // The muzzle reaches z 0.315 and the head only 0.275, so it stands 4 cm proud. Both layers set
    // carriesFace, since the muzzle covers the lower front of the head.
    muzzle.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.10f, 0.155f), {0.22f, 0.13f, 0.16f}));
    Layer horns{.name = "Horns", .colour = 0xfff0bf, .fillet = 0.03f, .detail = 1.2f};
    // Multiplying only x by the side gives two horns that mirror each other. The fourth number of
    // each point is the radius, which shrinks from 0.080 at the root to 0.018 at the tip.
    for (float side : {-1.0f, 1.0f})
        horns.AddTube(Bone::Head, From(neck, {{0.18f * side, 0.39f, 0, 0.080f},
                                              {0.33f * side, 0.42f, 0, 0.074f},
                                              {0.44f * side, 0.51f, 0.02f, 0.056f},
                                              {0.47f * side, 0.66f, 0.05f, 0.018f}}));
    Layer tuft{.name = "Tuft", .colour = dark};
    tuft.Add(Ellipsoid(Bone::Top, neck + vec3(0, 0.475f, 0.05f), {0.14f, 0.075f, 0.13f}));
    Piece skull{head, ears, muzzle, horns, tuft};
    // Each row is a root and a tip relative to the neck. All three locks fall forwards and down,
    // and the outer two also spread sideways, from x 0.09 to 0.145.
    const vec3 locks[][2] = {{{-0.09f, 0.47f, 0.10f}, {-0.145f, 0.395f, 0.23f}},
                             {{0.0f, 0.48f, 0.10f}, {0.0f, 0.385f, 0.26f}},
                             {{0.09f, 0.47f, 0.10f}, {0.145f, 0.395f, 0.23f}}};
    // Each lock becomes a layer of its own at the end of the piece. LockOn is given the head
    // layer, so the head must have its shapes before this loop runs.
    for (const auto& [root, tip] : locks) skull.push_back(LockOn(head, dark, neck + root, neck + tip, 0.085f));

    Layer body{.name = "Body", .colour = purple, .detail = 1.35f};
    AddBody(body, s,
            {.hips = {0.215f, 0.16f, 0.20f},
             .chest = {0.255f, 0.20f, 0.215f},
             .thigh = 0.125f,
             .shin = 0.112f,
             .shoulder = 0.108f,
             .wrist = 0.088f,
             .hand = 0.104f,
             .shoe = {0.125f, 0.09f, 0.155f}});
    Patch belly{.colour = rose}, shorts{.colour = 0xffcf2e, .thickness = Cloth}, hooves{.colour = dark},
        gloves{.colour = dark, .thickness = Cloth};
    // The ellipsoid begins at z 0.02 in front of the hips, which keeps the colour off the back.
    belly.Keep(Ellipsoid(Bone::Spine, hips + vec3(0, 0.19f, 0.22f), {0.135f, 0.16f, 0.20f}));
    // Two heights bound the shorts: 7 cm above the hips and 5.5 cm above the ankle joint. The
    // hooves end 3 cm above that joint, so a band of 2.5 cm of bare leg stays between them.
    shorts.CutAbove(hips.y + 0.07f).CutBelow(s[Bone::FootL].y + 0.055f);
    hooves.CutAbove(s[Bone::FootL].y + 0.03f);
    // Carving away what lies between the wrists leaves just the two hands, wherever the arms of
    // the plan put them.
    gloves.Carve(BetweenWrists(s, 0.03f));
    body.patches = {belly, shorts, hooves, gloves};
    // The radius 0.125 repeats the thigh given to AddBody and the last height repeats the lower
    // edge of the shorts. Change them together, or the seat no longer fits the legs.
    const Layer seat = SeatOf(shorts, s, 0.125f, s[Bone::FootL].y + 0.055f);
    Layer tail{.name = "Tail", .colour = purple, .fillet = 0.03f};
    // The tube names two bones, Tail for its start and TailTip for its end, so the tail can bend
    // along its length. The plan's tailTip lies close to the third point.
    tail.AddTube(Bone::Tail,
                 From(hips, {{0, 0.05f, -0.16f, 0.04f},
                             {0.18f, 0.0f, -0.32f, 0.034f},
                             {0.36f, 0.05f, -0.38f, 0.032f},
                             {0.43f, 0.20f, -0.36f, 0.032f}}),
                 Bone::TailTip);
    Layer tassel{.name = "Tassel", .colour = dark};
    // The thick end of the tassel swallows the end of the tail: its ball reaches from y 0.105 to
    // 0.255, and the tube ends at 0.20 with a radius of 0.032. It hangs on the same bone as that
    // end, so both move together.
    tassel.Add(
        RoundCone(Bone::TailTip, hips + vec3(0.43f, 0.18f, -0.36f), hips + vec3(0.48f, 0.36f, -0.34f), 0.075f, 0.024f));

    // The first piece holds what belongs to the head and the second the rest of the body.
    design.pieces = {skull, {body, seat, tail, tassel}};
    design.face = {.iris = 0x6a3416,
                   .brow = 0x2c1259,
                   .eyeSpacing = 0.34f,
                   .eyeHeight = 0.24f,
                   .eyeSize = {0.24f, 0.30f},
                   .mouthHeight = -0.42f,
                   .mouthSize = 1.15f,
                   .browWidth = 0.10f};
    // This is a bare offset, without the neck added. It lies 4 cm below the centre of the head
    // ellipsoid, and should move along when that ellipsoid does.
    design.faceCentre = {0, 0.19f, 0.02f};
    return design;
}

// A nimble fox whose tail is as big as the body.
CharacterDesign DesignFenna() {
    CharacterDesign design{.name = "Fenna"};
    // The tip joint of the tail, at x -0.36, sits near the third of the six tube points below, so
    // the bend falls in the thick middle of the tail and not at its end.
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

    constexpr uint32_t orange = 0xff8412, cream = 0xfff6e6, brown = 0x5a2a3a;

    Layer head{.name = "Head", .colour = orange, .carriesFace = true};
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.25f, 0), {0.295f, 0.26f, 0.255f}));
    // The ears are part of the head layer and share its colour. The foot of each cone lies inside
    // the head ellipsoid, so no gap opens between them, and the tip is tied to the ear bone.
    head.AddPair(FlatCone(Bone::Head, neck + vec3(0.165f, 0.40f, -0.01f), neck + vec3(0.275f, 0.73f, -0.02f), 0.13f,
                          0.020f, 1.6f, Bone::EarL));
    // The inside of each ear is a smaller triangle on its front.
    for (float side : {-1.0f, 1.0f}) {
        Patch innerEar{.colour = cream};
        // The axis lies at z 0.09 to 0.06, in front of the ear's own axis at about -0.01, so the
        // back of the ear stays orange.
        Shape inside = RoundCone(Bone::EarL, neck + vec3(0.185f * side, 0.49f, 0.09f),
                                 neck + vec3(0.256f * side, 0.66f, 0.06f), 0.070f, 0.014f);
        // The flatness is set on the shape itself, and this has to happen before the shape is
        // handed to Keep.
        inside.flatness = 0.5f;
        innerEar.Keep(inside);
        head.patches.push_back(innerEar);
    }
    Layer cheeks{.name = "Cheeks", .colour = cream, .fillet = 0.02f, .carriesFace = true};
    cheeks.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.11f, 0.095f), {0.23f, 0.12f, 0.20f}));
    // These cones carry the cheeks out to x 0.385, past the head's half width of 0.295, and narrow
    // from 0.11 to 0.018, which gives the pointed tufts.
    cheeks.AddPair(RoundCone(Bone::Head, neck + vec3(0.15f, 0.13f, 0.05f), neck + vec3(0.385f, 0.11f, 0.0f), 0.11f,
                             0.018f, 0.04f));
    Layer nose{.name = "Nose", .colour = 0x3a1d2e, .fillet = 0, .detail = 2.2f};
    // At this height the cheeks end near z 0.263. The nose spans 0.255 to 0.315, so its back is
    // sunk in and the rest stands out; a nose moved forward by more than 8 mm would float.
    nose.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.175f, 0.285f), {0.042f, 0.030f, 0.03f}));

    Layer body{.name = "Body", .colour = orange, .detail = 1.35f};
    AddBody(body, s,
            {.hips = {0.155f, 0.13f, 0.14f},
             .chest = {0.115f, 0.12f, 0.11f},
             .thigh = 0.09f,
             .shin = 0.078f,
             .shoulder = 0.068f,
             .wrist = 0.060f,
             .hand = 0.084f,
             .shoe = {0.095f, 0.085f, 0.145f}});
    // The gloves copy the socks while these have no cuts yet. Copied after the CutAbove below,
    // they would be limited to the feet as well.
    Patch belly{.colour = cream}, socks{.colour = brown}, gloves = socks;
    belly.Keep(Ellipsoid(Bone::Hips, hips + vec3(0, 0.10f, 0.15f), {0.10f, 0.17f, 0.14f}));
    socks.CutAbove(s[Bone::FootL].y + 0.04f);
    gloves.Carve(BetweenWrists(s, 0.05f));
    body.patches = {belly, socks, gloves};
    Layer tail{.name = "Tail", .colour = orange, .fillet = 0.03f, .detail = 1.6f};
    // The radius swells from 0.05 to 0.15 and falls to 0.020, so the tail is 30 cm thick at its
    // widest, nearly the 31 cm given for the width of the hips.
    tail.AddTube(Bone::Tail,
                 From(hips, {{0, 0.02f, -0.10f, 0.05f},
                             {-0.17f, -0.02f, -0.26f, 0.105f},
                             {-0.36f, 0.08f, -0.32f, 0.15f},
                             {-0.48f, 0.28f, -0.30f, 0.145f},
                             {-0.46f, 0.49f, -0.26f, 0.085f},
                             {-0.37f, 0.64f, -0.25f, 0.020f}}),
                 Bone::TailTip);
    Patch tailTip{.colour = cream};
    // HalfSpace keeps the side its normal points away from, here the upper end. The tube point at
    // y 0.49 is kept and the one at y 0.28 is not. The 0.35 slants the edge of the colour.
    tailTip.Keep(HalfSpace(hips + vec3(-0.47f, 0.38f, 0), {0.35f, -1, 0}));
    tail.patches = {tailTip};
    Layer scarf{.name = "Scarf", .colour = 0x3a55d9};
    // The scarf is placed from the neck but tied to the chest, so it stays on the shoulders when
    // the head turns.
    scarf.Add(Torus(Bone::Chest, neck + vec3(0, -0.03f, 0.01f), 0.115f, 0.055f, {8, 0, 0}));
    scarf.Add(FlatCone(Bone::Chest, neck + vec3(0.07f, -0.06f, 0.135f), neck + vec3(0.10f, -0.22f, 0.165f), 0.045f,
                       0.058f, 1.8f));

    design.pieces = {{head, cheeks, nose}, {body, tail, scarf}};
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
    // The ear and tail joints follow the shapes below: the ears start at x 0.10 and y 0.44, right
    // beside earBase.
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

    Layer head{.name = "Head", .colour = 0xf7f1ff, .carriesFace = true};
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.255f, 0), {0.275f, 0.25f, 0.25f}));
    head.AddPair(Ellipsoid(Bone::Head, neck + vec3(0.13f, 0.14f, 0.06f), {0.175f, 0.13f, 0.165f}, 0.08f));
    // The ears are not mirror images, so each is written out as its own tube with its own ear
    // bone. This one stands up to y 1.03.
    head.AddTube(Bone::Head,
                 From(neck, {{0.10f, 0.44f, -0.02f, 0.06f},
                             {0.15f, 0.64f, -0.03f, 0.085f},
                             {0.19f, 0.86f, -0.04f, 0.085f},
                             {0.20f, 1.03f, -0.03f, 0.035f}}),
                 Bone::EarL);
    // The folded ear climbs to y 0.78 and then comes down again to 0.57, farther out.
    head.AddTube(Bone::Head,
                 From(neck, {{-0.10f, 0.44f, -0.02f, 0.06f},
                             {-0.17f, 0.65f, -0.03f, 0.08f},
                             {-0.28f, 0.78f, 0.00f, 0.074f},
                             {-0.43f, 0.73f, 0.03f, 0.08f},
                             {-0.51f, 0.57f, 0.04f, 0.035f}}),
                 Bone::EarR);
    // The right patch takes over only the colour, as it is copied before the left one gets its
    // cut.
    Patch innerEarL{.colour = 0xff9db5}, innerEarR = innerEarL;
    innerEarL.Keep(Ellipsoid(Bone::EarL, neck + vec3(0.172f, 0.78f, 0.06f), {0.05f, 0.19f, 0.09f}, 0, {0, 0, -8}));
    // The patch lies on the hanging part of the ear, between its last two points. That part runs 8
    // cm sideways for 16 cm of height, about 27 degrees, which the turn of -24 roughly follows.
    innerEarR.Keep(Ellipsoid(Bone::EarR, neck + vec3(-0.455f, 0.665f, 0.13f), {0.048f, 0.105f, 0.09f}, 0, {0, 0, -24}));
    head.patches = {innerEarL, innerEarR};
    Layer nose{.name = "Nose", .colour = 0xff6f8e, .fillet = 0, .detail = 2.2f};
    nose.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.195f, 0.252f), {0.034f, 0.025f, 0.024f}));

    Layer body{.name = "Body", .colour = 0xf7f1ff, .detail = 1.35f};
    AddBody(body, s,
            {.hips = {0.185f, 0.115f, 0.165f},
             .chest = {0.12f, 0.12f, 0.115f},
             .thigh = 0.10f,
             .shin = 0.085f,
             .shoulder = 0.068f,
             .wrist = 0.062f,
             .hand = 0.084f,
             .shoe = {0.105f, 0.085f, 0.20f}});
    constexpr float half = 0.075f, width = 0.023f;  // where the straps run
    // The bib and the straps copy the colour and thickness of the trousers before any cut is made,
    // so each starts out covering everything.
    Patch trousers{.colour = 0xe8352e, .thickness = Cloth}, bib = trousers, straps = trousers;
    // Heights alone would also take in hands that hang between them, so the trousers are kept to
    // what lies between the wrists.
    trousers.CutAbove(hips.y + 0.095f).CutBelow(s[Bone::FootL].y + 0.062f).Keep(BetweenWrists(s));
    // The bib starts at the hips, well under the upper edge of the trousers at 0.095, so no strip
    // of fur shows between them. The slab limits it to 9.8 cm on either side of the middle, and
    // the half space keeps it off the back.
    bib.CutAbove(hips.y + 0.185f)
        .CutBelow(hips.y)
        .Keep(Slab({}, {1, 0, 0}, half + width))
        .Keep(HalfSpace({}, {0, 0, -1}));
    // Keeping x within 0.098 and then carving out x within 0.052 leaves two bands, each 4.6 cm
    // wide and centred on half. There is no cut by depth, so they run over the back too.
    straps.CutBelow(hips.y + 0.05f).Keep(Slab({}, {1, 0, 0}, half + width)).Carve(Slab({}, {1, 0, 0}, half - width));
    body.patches = {straps, bib, trousers};
    // As with any seat, the radius repeats the thigh and the height repeats the lower edge of the
    // trousers.
    const Layer seat = SeatOf(trousers, s, 0.100f, s[Bone::FootL].y + 0.062f);
    Layer buttons{.name = "Buttons", .colour = 0xffd23d, .fillet = 0, .detail = 1.6f};
    // Using half for x keeps the buttons on the middle of the straps if these are moved.
    buttons.AddPair(Ellipsoid(Bone::Spine, hips + vec3(half, 0.162f, 0.135f), vec3(0.030f)));
    Layer tail{.name = "Tail", .colour = 0xf7f1ff};
    tail.Add(Ellipsoid(Bone::Tail, hips + vec3(0, 0.06f, -0.23f), vec3(0.085f), 0.0f));

    design.pieces = {{head, nose}, {body, seat, buttons, tail}};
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
    // There is no earBase, since no shape of this character uses an ear bone.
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

    Layer coat{.name = "Coat", .colour = 0x27305e, .carriesFace = true};
    // Four overlapping ellipsoids, tied to hips, spine, chest and head in turn, melt into one egg.
    // Head and trunk are thus a single layer, which can still bend along the bones.
    coat.Add(Ellipsoid(Bone::Hips, hips + vec3(0, 0.09f, 0), {0.285f, 0.20f, 0.255f}, 0.1f));
    coat.Add(Ellipsoid(Bone::Spine, hips + vec3(0, 0.18f, 0), {0.275f, 0.20f, 0.25f}, 0.1f));
    coat.Add(Ellipsoid(Bone::Chest, hips + vec3(0, 0.29f, 0), {0.25f, 0.18f, 0.225f}, 0.1f));
    coat.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.22f, 0), {0.275f, 0.25f, 0.25f}, 0.12f));
    Patch belly{.colour = 0xffffff};
    belly.Keep(Ellipsoid(Bone::Hips, hips + vec3(0, 0.12f, 0.25f), {0.20f, 0.20f, 0.24f}));
    coat.patches = {belly};
    Layer mask{.name = "Mask", .colour = 0xffffff, .fillet = 0.02f, .carriesFace = true};
    // Each half reaches 4.8 cm past the middle, so the two overlap and leave no dark line down the
    // face. In front of its centre the mask stands about 3 cm proud of the coat.
    mask.AddPair(Ellipsoid(Bone::Head, neck + vec3(0.10f, 0.235f, 0.05f), {0.148f, 0.155f, 0.213f}, 0.03f));
    mask.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.13f, 0.06f), {0.19f, 0.12f, 0.20f}, 0.06f));
    const vec3 shoulder = s[Bone::ArmL], along = RestArmDirection();
    // The flippers replace arms and hands. Both cones meet 0.16 m from the shoulder with the same
    // radius, 0.095, so the joint shows no step. That distance is half of armLength and should
    // follow it.
    coat.AddPair(FlatCone(Bone::ArmL, shoulder, shoulder + along * 0.16f, 0.085f, 0.095f, 1.5f));
    coat.AddPair(
        FlatCone(Bone::ForearmL, shoulder + along * 0.16f, shoulder + along * 0.36f, 0.095f, 0.04f, 1.5f, Bone::HandL));
    coat.Add(RoundCone(Bone::Tail, hips + vec3(0, 0.0f, -0.20f), hips + vec3(0, 0.02f, -0.36f), 0.08f, 0.02f, 0.05f));
    constexpr uint32_t orange = 0xff9a1f;
    Layer beak{.name = "Beak", .colour = orange, .fillet = 0, .detail = 1.6f};
    beak.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.165f, 0.280f), {0.058f, 0.034f, 0.062f}));
    Layer feet{.name = "Feet", .colour = orange};
    // Only the legs are asked for, so only the sizes for legs and shoes are given.
    AddLegs(feet, s, {.thigh = 0.08f, .shin = 0.08f, .shoe = {0.12f, 0.065f, 0.17f}});
    Layer hat{.name = "Hat", .colour = 0x37b6f2, .detail = 1.3f};
    // At this height the head is about 0.19 m from middle to side and the hat 0.238, so the hat
    // lies outside it although the head is wider lower down.
    hat.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.40f, -0.035f), {0.238f, 0.205f, 0.225f}));
    Layer rim{.name = "Rim", .colour = 0xd6ecff, .fillet = 0.03f, .detail = 1.2f};
    rim.Add(Torus(Bone::Head, neck + vec3(0, 0.375f, -0.02f), 0.226f, 0.050f, {-10, 0, 0}));
    // The bobble shares the rim's layer for its colour but is tied to the top bone, so it can
    // swing. Its lower 4 cm are sunk into the hat, whose top is at y 0.605.
    rim.Add(Ellipsoid(Bone::Top, neck + vec3(0, 0.665f, -0.05f), vec3(0.098f), 0.0f));

    // The coat covers the trunk as well, yet it goes into the piece of the head, because one layer
    // cannot be split between two pieces.
    design.pieces = {{coat, mask, beak, hat, rim}, {feet}};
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

    Layer head{.name = "Head", .colour = 0x12a594, .carriesFace = true};
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.27f, -0.02f), {0.265f, 0.245f, 0.25f}));
    // The lower ellipsoid is wider than the skull and reaches z 0.30 against 0.23, which forms the
    // broad snout.
    head.Add(Ellipsoid(Bone::Head, neck + vec3(0, 0.13f, 0.09f), {0.285f, 0.14f, 0.21f}, 0.12f));

    Layer body{.name = "Body", .colour = 0x12a594, .detail = 1.35f};
    AddBody(body, s,
            {.hips = {0.225f, 0.17f, 0.20f},
             .chest = {0.14f, 0.13f, 0.135f},
             .thigh = 0.12f,
             .shin = 0.10f,
             .shoulder = 0.072f,
             .wrist = 0.066f,
             .hand = 0.082f,
             .shoe = {0.12f, 0.09f, 0.165f}});
    Patch belly{.colour = 0xfff0a8};
    belly.Keep(Ellipsoid(Bone::Hips, hips + vec3(0, 0.10f, 0.20f), {0.145f, 0.22f, 0.20f}));
    body.patches = {belly};
    Layer tail{.name = "Tail", .colour = 0x12a594, .fillet = 0.06f};
    // The tail starts almost as thick as the hips and thins out over seven points, from 0.16 to
    // 0.022.
    tail.AddTube(Bone::Tail,
                 From(hips, {{0, 0.03f, -0.10f, 0.16f},
                             {0.09f, -0.02f, -0.22f, 0.152f},
                             {0.20f, -0.04f, -0.31f, 0.135f},
                             {0.33f, -0.04f, -0.36f, 0.112f},
                             {0.46f, 0.01f, -0.37f, 0.085f},
                             {0.56f, 0.11f, -0.35f, 0.058f},
                             {0.63f, 0.28f, -0.31f, 0.022f}}),
                 Bone::TailTip);
    // The plates have one colour but need two layers, because some belong to the piece of the head
    // and others to that of the body.
    Layer headPlates{.name = "HeadPlates", .colour = 0xffc53a}, backPlates{.name = "BackPlates", .colour = 0xffc53a};
    // Each base lies below the surface it grows from. The spike at x 0.30 on the tail, for
    // example, starts about 9.5 cm from a tube point whose radius is 11.2 cm.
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
    // The bone chooses the layer: the three spikes on Top or Head go with the head, and the other
    // four go with the back. A spike on any other bone, an ear for instance, would also land on
    // the back.
    for (const auto& spike : spikes)
        (spike.bone == Bone::Top || spike.bone == Bone::Head ? headPlates : backPlates)
            .Add(RoundCone(spike.bone, spike.base, spike.tip, spike.radius, 0.022f, 0.0f));

    design.pieces = {{head, headPlates}, {body, tail, backPlates}};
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
