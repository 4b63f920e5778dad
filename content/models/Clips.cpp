/*
 * Defines the animation clips as short lists of key poses, written as departures from the neutral
 * Pose. Most poses start as a copy of another, so an edit to an early one also reaches the copies
 * made after it. Assigning a whole arm or foot in braces puts its unnamed fields back to their
 * defaults, whereas setting a single field keeps the others. Symmetrical movements spell out one
 * side and take the other from Mirror. GetClips gathers the results once, and BakeClip later fills
 * in the motion between the keys.
 */
#include "Clips.h"

namespace tovrik {

// Arms and feet only change places, without a change of sign, because their values are relative to
// their own side: a foot's side points outwards on both. Values that lean or turn the middle of
// the body are negated, while pitch, height and squash look the same in a mirror. Mirroring twice
// gives the first pose back.
Pose Mirror(const Pose& pose) {
    Pose mirrored = pose;
    std::swap(mirrored.armL, mirrored.armR);
    std::swap(mirrored.footL, mirrored.footR);
    for (Angles* angles : {&mirrored.hips, &mirrored.chest, &mirrored.head}) {
        angles->turn = -angles->turn;
        angles->roll = -angles->roll;
    }
    mirrored.turn = -pose.turn;
    mirrored.hipSide = -pose.hipSide;
    mirrored.tail = -pose.tail;
    return mirrored;
}

// The same left pose stands at both ends, so the curve runs smoothly through the seam. The middle
// pose is passed twice, at 0.7 and 2.1 seconds.
static Clip MakeIdle() {
    // The weight rests on one leg, then on the other; two breaths fit in.
    Pose left;
    left.hipSide = 0.09f;
    left.hips = {0, 2, 3};
    left.chest = {-1, -2, -4};
    left.head = {0, 3, 3};
    left.armL = {.raise = -52, .swing = 4, .elbow = 24};
    left.armR = {.raise = -47, .swing = -2, .elbow = 16};
    left.tail = 12;
    Pose middle;
    middle.hipUp = -0.10f;
    middle.squash = 0.018f;
    middle.chest = {2, 0, 0};
    middle.head = {2, 0, 0};
    // Sets only raise, so elbow and curl keep their defaults.
    middle.armL.raise = middle.armR.raise = -44;
    return {"Idle", {{0, left}, {0.7f, middle}, {1.4f, Mirror(left)}, {2.1f, middle}, {2.8f, left}}, true};
}

// Four poses, 0.1 seconds apart, make one step, and their mirrored copies make the other. The
// planted left foot goes back evenly, through 0.58, 0.28, 0, -0.28 and, in the mirrored contact,
// -0.56. Changing one of these alone makes the foot slip against the ground.
static Clip MakeWalk() {
    Pose contact;  // the left heel touches the ground
    contact.hipUp = -0.16f;
    contact.hips = {3, -8, 0};
    contact.chest = {3, 16, 0};
    // Turns of hips, chest and head add up to -8 + 16 - 8 = 0, so the face keeps looking ahead
    // while the shoulders swing against the hips.
    contact.head = {-4, -8, 0};
    contact.footL = {.forward = 0.58f, .pitch = -22};
    contact.footR = {.lift = 0.10f, .forward = -0.56f, .pitch = 32};
    contact.armL = {.raise = -68, .swing = -42, .elbow = 20};
    contact.armR = {.raise = -68, .swing = 46, .elbow = 48};
    contact.tail = 10;
    Pose down = contact;
    down.hipUp = -0.22f;
    down.squash = 0.05f;
    down.hipSide = 0.06f;
    down.hips.roll = 4;
    down.chest.roll = -4;
    // Leaves out pitch, which returns to 0 and lays the foot flat after the heel strike.
    down.footL = {.forward = 0.28f};
    down.footR = {.lift = 0.32f, .forward = -0.50f, .pitch = 50};
    Pose passing;
    passing.hipUp = -0.03f;
    passing.hipSide = 0.10f;
    passing.hips = {3, 0, 5};
    passing.chest = {2, 0, -6};
    passing.head = {-3, 0, 3};
    passing.footL = {.forward = 0.0f};
    passing.footR = {.lift = 0.42f, .forward = 0.04f, .pitch = 18};
    passing.armL = {.raise = -68, .swing = 0, .elbow = 28};
    passing.armR = {.raise = -68, .swing = 4, .elbow = 34};
    Pose up = passing;
    up.hipUp = 0.02f;
    up.squash = -0.03f;
    up.hipSide = 0.05f;
    up.hips = {3, 5, 2};
    up.chest = {2, -10, -2};
    up.footL = {.lift = 0.05f, .forward = -0.28f, .pitch = 14};
    up.footR = {.lift = 0.22f, .forward = 0.44f, .pitch = -16};
    up.armL = {.raise = -68, .swing = 28, .elbow = 40};
    up.armR = {.raise = -68, .swing = -24, .elbow = 24};
    return {"Walk",
            {{0, contact},
             {0.1f, down},
             {0.2f, passing},
             {0.3f, up},
             {0.4f, Mirror(contact)},
             {0.5f, Mirror(down)},
             {0.6f, Mirror(passing)},
             {0.7f, Mirror(up)},
             {0.8f, contact}},
            true};
}

// Hurries over the stage at about 2.4 metres a second.
static Clip MakeTrot() {
    Pose contact;  // the left foot lands
    contact.hipUp = -0.14f;
    contact.hips = {9, -8, 0};
    contact.chest = {9, 18, 0};
    // Offsets the lean of the body: 9 + 9 - 15 leaves the head pitched by only 3 degrees.
    contact.head = {-15, -9, 0};
    contact.footL = {.forward = 0.56f, .pitch = -8};
    contact.footR = {.lift = 0.42f, .forward = -0.62f, .pitch = 60};
    contact.armL = {.raise = -38, .swing = -58, .elbow = 62, .curl = -12};
    contact.armR = {.raise = -38, .swing = 34, .elbow = 92, .curl = -12};
    contact.tail = 14;
    Pose below = contact;  // it carries the body
    below.hipUp = -0.24f;
    below.squash = 0.06f;
    below.hips = {9, 0, 4};
    below.chest = {11, 0, -4};
    below.head = {-12, 0, 0};
    // Back to the rest place, flat and straight under the body.
    below.footL = {};
    below.footR = {.lift = 0.55f, .forward = -0.10f, .pitch = 40};
    // Elbow, curl and raise stay as in contact, so the arms remain bent while they pass the body.
    below.armL.swing = below.armR.swing = -10;
    Pose push = contact;
    push.hipUp = -0.02f;
    push.squash = -0.03f;
    push.hips = {10, 8, 0};
    push.chest = {8, -16, 0};
    push.head = {-14, 8, 0};
    push.footL = {.lift = 0.04f, .forward = -0.56f, .pitch = 34};
    push.footR = {.lift = 0.44f, .forward = 0.42f, .pitch = -4};
    push.armL.swing = 28;
    push.armR.swing = -52;
    // Both feet are lifted in this pose and the root rises as well, so for a moment nothing
    // touches the ground.
    Pose flight = push;
    flight.jump = 0.045f;
    flight.footL = {.lift = 0.28f, .forward = -0.78f, .pitch = 54};
    flight.footR = {.lift = 0.16f, .forward = 0.78f, .pitch = -12};
    // At 30 frames a second these keys fall on frames 0, 2, 4, 5 and 6, then likewise for the
    // other foot. The closing 0.27 is the leg length the stride was made for. BakeClip uses it to
    // keep the step in metres on other bodies, within its limits.
    return {"Trot",
            {{0, contact},
             {0.0667f, below},
             {0.1333f, push},
             {0.1667f, flight},
             {0.2f, Mirror(contact)},
             {0.2667f, Mirror(below)},
             {0.3333f, Mirror(push)},
             {0.3667f, Mirror(flight)},
             {0.4f, contact}},
            true,
            0.27f};
}

static Clip MakeYell() {
    // The later poses copy this one and leave its feet alone, so both stay planted while the hips
    // rock from -0.16 to 0.16.
    Pose stance;
    stance.hipUp = -0.12f;
    stance.footL = {.side = 0.12f, .forward = 0.22f};
    stance.footR = {.side = 0.12f, .forward = -0.18f};
    Pose breath = stance;  // leans back and fills the lungs
    breath.hipForward = -0.16f;
    breath.hipUp = -0.16f;
    breath.squash = -0.05f;
    breath.chest = {-18, 0, 0};
    breath.head = {-6, 0, 0};
    breath.armL = breath.armR = {.raise = -48, .swing = 22, .elbow = 85, .curl = 0};
    Pose shout = stance;  // the whole body pushes the sound out
    shout.hipForward = 0.16f;
    shout.hipUp = -0.26f;
    shout.squash = 0.03f;
    shout.headSize = 1.10f;
    shout.hips = {14, 0, 0};
    shout.chest = {24, 0, 0};
    // Lifts the face against the forward lean: 14 + 24 - 36 = 2 degrees.
    shout.head = {-36, 0, 0};
    shout.armL = shout.armR = {.raise = -52, .swing = -62, .elbow = 8, .curl = 0};
    // Two equal breath keys hold the pose from 0.28 to 0.36 seconds, as the curve between them is
    // flat.
    Clip clip{"Yell", {{0, stance}, {0.28f, breath}, {0.36f, breath}, {0.50f, shout}}};
    for (int i = 0; i < 9; ++i) {  // the sound shakes the head
        // Starts afresh from shout, so the offsets do not add up: head pitch alternates between
        // -39 and -33, and head size between 1.08 and 1.12. The shakes run from 0.58 to 1.22
        // seconds, which leaves 0.38 for the return to stance.
        Pose shake = shout;
        const float side = i % 2 ? 1.0f : -1.0f;
        shake.head.roll = 4.0f * side;
        shake.head.pitch += 3.0f * side;
        shake.headSize += 0.02f * side;
        shake.armL.raise += 4 * side;
        shake.armR.raise += 4 * side;
        clip.keys.push_back({0.58f + 0.08f * i, shake});
    }
    clip.keys.push_back({1.6f, stance});
    return clip;
}

// The closing flourish shared by Spin, Jump and Bow; a change here alters all three.
static Pose TaDa() {
    Pose pose;
    pose.hipUp = -0.08f;
    pose.chest = {-8, 0, 0};
    pose.head = {-4, 0, -6};
    pose.armL = pose.armR = {.raise = 34, .elbow = 8, .curl = 34};
    pose.footL = pose.footR = {.side = 0.16f};
    return pose;
}

static Clip MakeSpin() {
    Pose wind;
    wind.turn = -35;
    wind.hipUp = -0.28f;
    wind.squash = 0.06f;
    wind.chest = {4, -22, 0};
    wind.armL = {.raise = -30, .swing = 30, .elbow = 50};
    wind.armR = {.raise = -20, .swing = -20, .elbow = 20};
    Pose whirl;
    whirl.jump = 0.16f;
    whirl.squash = -0.06f;
    // From -35 to 330 and on to 700 is 365 and then 370 degrees, each in 0.3 seconds, so the speed
    // hardly changes in mid-spin.
    whirl.turn = 330;
    whirl.armL = whirl.armR = {.raise = -8, .elbow = 25, .curl = 0};
    whirl.footR = {.lift = 0.35f, .pitch = 25};
    Pose landing = TaDa();
    landing.turn = 700;
    landing.hipUp = -0.32f;
    landing.squash = 0.09f;
    landing.armL.raise = landing.armR.raise = 10;
    Pose end = TaDa(), rest;
    // Two full turns look the same as 0. Ending at 0 instead would make the curve spin the body
    // all the way back.
    end.turn = rest.turn = 720;
    return {"Spin",
            {{0, {}}, {0.22f, wind}, {0.52f, whirl}, {0.82f, landing}, {1.0f, end}, {1.35f, end}, {1.6f, rest}}};
}

static Clip MakeWave() {
    Pose out;
    out.hipSide = -0.10f;
    out.hips = {0, 0, -4};
    out.chest = {-3, 0, 9};
    out.head = {-2, 0, 8};
    out.armL = {.raise = 10, .elbow = 25, .curl = 20, .wrist = -14};
    out.armR = {.raise = -62, .elbow = 40};
    out.tail = 20;
    // Only the forearm and hand of the waving arm move: curl goes between 20 and 62 while raise
    // stays at 10. Body and tail sway along, changing every 0.2 seconds.
    Pose in = out;
    in.hipUp = -0.14f;
    in.armL.curl = 62;
    in.armL.wrist = 16;
    in.chest.roll = 5;
    in.tail = -20;
    return {"Wave",
            {{0, {}}, {0.25f, out}, {0.45f, in}, {0.65f, out}, {0.85f, in}, {1.05f, out}, {1.25f, in}, {1.6f, {}}}};
}

static Clip MakeJump() {
    Pose crouch;
    crouch.hipUp = -0.45f;
    crouch.squash = 0.10f;
    crouch.hips = {12, 0, 0};
    crouch.chest = {14, 0, 0};
    crouch.head = {-14, 0, 0};
    crouch.armL = crouch.armR = {.raise = -55, .swing = -50, .elbow = 10};
    Pose leap;
    leap.jump = 0.22f;
    leap.squash = -0.12f;
    // Replaces the default of -0.04, so that the legs are stretched out at take-off.
    leap.hipUp = 0;
    leap.chest = {-8, 0, 0};
    leap.armL = leap.armR = {.raise = 50, .elbow = 10, .curl = 10};
    leap.footL = leap.footR = {.lift = -0.02f, .pitch = 35};
    // Serves as the highest point between two leap keys. Jump goes 0.22, 0.46, 0.22, and since the
    // curve is flat at a turning point, the body hangs there briefly and never rises above 0.46.
    Pose top = leap;
    top.jump = 0.46f;
    top.squash = 0;
    top.head = {-10, 0, 0};
    top.armL.raise = top.armR.raise = 62;
    top.footL = {.side = 0.25f, .lift = 0.40f, .forward = -0.15f, .pitch = 30};
    top.footR = {.side = 0.25f, .lift = 0.40f, .forward = -0.15f, .pitch = 30};
    // Copies crouch, whose jump is 0, so the body is back on the ground with its knees already
    // bent.
    Pose landing = crouch;
    landing.squash = 0.14f;
    landing.armL = landing.armR = {.raise = -18, .elbow = 20, .curl = 10};
    Pose rebound = TaDa();
    // Stretches slightly past the normal height after the squash of 0.14, before settling at 0 in
    // the next key.
    rebound.squash = -0.03f;
    return {"Jump",
            {{0, {}},
             {0.25f, crouch},
             {0.38f, leap},
             {0.60f, top},
             {0.80f, leap},
             {0.90f, landing},
             {1.08f, rebound},
             {1.3f, TaDa()},
             {1.6f, {}}}};
}

static Clip MakeBow() {
    Pose open = TaDa();
    open.armL = {.raise = 20, .elbow = 5, .curl = 10};
    open.armR = {.raise = -15, .elbow = 20, .curl = 0};
    Pose low;
    // The hips move back while hips and chest lean forward by 22 + 30 degrees, which keeps the
    // weight over the feet.
    low.hipForward = -0.25f;
    low.hipUp = -0.22f;
    low.hips = {22, 0, 0};
    low.chest = {30, 0, 0};
    low.head = {2, 0, 0};
    low.armL = {.raise = -50, .swing = 40, .elbow = 95};
    low.armR = {.raise = 8, .swing = -35, .elbow = 5, .curl = 0};
    low.footL = {.forward = 0.22f, .pitch = -4};
    low.footR = {.forward = -0.18f};
    // Sinks another 4 degrees over 0.4 seconds, so the held bow does not freeze.
    Pose lower = low;
    lower.chest.pitch = 34;
    return {"Bow", {{0, {}}, {0.3f, open}, {0.75f, low}, {1.15f, lower}, {1.5f, TaDa()}, {1.9f, {}}}};
}

static Clip MakeDance() {
    Pose reach;  // the left arm points up, the weight is on the left
    reach.hipSide = 0.30f;
    reach.hipUp = -0.16f;
    reach.hips = {0, 8, 9};
    reach.chest = {0, -10, -16};
    reach.head = {-4, 8, 10};
    reach.armL = {.raise = 58, .elbow = 8, .curl = 8};
    reach.armR = {.raise = -38, .swing = 10, .elbow = 80, .curl = 0};
    reach.footL = {.side = 0.16f};
    reach.footR = {.side = 0.22f, .lift = 0.10f, .pitch = 28};
    reach.tail = 28;
    // Left and right are alike here, so it leads equally well into reach and into its mirror
    // image. It returns every half second and also closes the loop.
    Pose dip;
    dip.hipUp = -0.36f;
    dip.squash = 0.07f;
    dip.chest = {8, 0, 0};
    dip.head = {6, 0, 0};
    dip.armL = dip.armR = {.raise = -25, .swing = 20, .elbow = 95, .curl = 0};
    dip.footL = dip.footR = {.side = 0.18f};
    const Pose other = Mirror(reach);
    return {"Dance",
            {{0, dip},
             {0.25f, reach},
             {0.5f, dip},
             {0.75f, other},
             {1.0f, dip},
             {1.25f, reach},
             {1.5f, dip},
             {1.75f, other},
             {2.0f, dip}},
            true};
}

const std::vector<Clip>& GetClips() {
    // Built on the first call and kept until the program ends, so references to the clips stay
    // valid.
    static const std::vector<Clip> clips{MakeIdle(), MakeWalk(), MakeYell(),  MakeSpin(), MakeWave(),
                                         MakeJump(), MakeBow(),  MakeDance(), MakeTrot()};
    return clips;
}

}  // namespace tovrik
