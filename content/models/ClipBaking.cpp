/*
 * Turns the sparse key poses of a clip into bone transforms for one body, at a fixed frame rate.
 * BakeClip reads each frame and the one before it through SamplePose, scales the stride, and sets
 * the hips before the legs, because PlaceLeg works back from the hips to a foot target that does
 * not move with them. Ears, top and tail also follow two smoothed values, bounce and drag, which
 * are carried from step to step, so frames have to be computed in order.
 */
#include <algorithm>
#include <bit>

#include "Clips.h"

namespace tovrik {

using glm::quat;
using glm::vec3;

// A pose consists of floats only, so curves can treat it as a plain list of numbers.
using PoseNumbers = std::array<float, sizeof(Pose) / sizeof(float)>;

// Runs a cubic Hermite curve through the keys for each number separately. It needs at least two
// keys at rising times, because it divides by the gaps between them.
static Pose SamplePose(const Clip& clip, float time) {
    const auto& keys = clip.keys;
    const int last = int(keys.size()) - 1;
    // Stops at the last key but one, so that a key i + 1 exists even at the very end, where t
    // becomes 1. In Walk, time 0.25 gives i = 2, between 0.2 and 0.3.
    int i = 0;
    while (i + 1 < last && keys[i + 1].time <= time) ++i;
    // The poses decide this, not clip.loops: Wave starts and ends neutral and is joined too, while
    // Spin ends at a turn of 720 and is not.
    const bool loops = std::bit_cast<PoseNumbers>(keys.front().pose) == std::bit_cast<PoseNumbers>(keys.back().pose);
    struct Point {
        float time;
        PoseNumbers numbers;
    };
    // Supplies neighbours beyond both ends. In Walk, index -1 becomes key 7, moved from 0.7 to
    // -0.1 seconds. Without a loop the end key is repeated 0.1 seconds away, which makes the curve
    // start or stop flat.
    auto point = [&](int index) -> Point {
        float shift = 0;
        if (index < 0) {
            index = loops ? last - 1 : 0;
            shift = loops ? -clip.Duration() : -0.1f;
        } else if (index > last) {
            index = loops ? 1 : last;
            shift = loops ? clip.Duration() : 0.1f;
        }
        return {keys[index].time + shift, std::bit_cast<PoseNumbers>(keys[index].pose)};
    };
    const Point p0 = point(i - 1), p1 = point(i), p2 = point(i + 1), p3 = point(i + 2);
    const float length = p2.time - p1.time, t = std::clamp((time - p1.time) / length, 0.0f, 1.0f);
    PoseNumbers result;
    for (size_t n = 0; n < result.size(); ++n) {
        // The curve is flat at turning points, so poses are never overshot.
        const float before = (p1.numbers[n] - p0.numbers[n]) / (p1.time - p0.time),
                    here = (p2.numbers[n] - p1.numbers[n]) / length,
                    after = (p3.numbers[n] - p2.numbers[n]) / (p3.time - p2.time);
        // The harmonic mean stays below twice the smaller slope: 10 and 30 give 15. The test also
        // catches two zero slopes, whose sum would be a zero divisor.
        auto slope = [](float a, float b) { return a * b <= 0 ? 0.0f : 2 * a * b / (a + b); };
        const float m1 = slope(before, here) * length, m2 = slope(here, after) * length, t2 = t * t, t3 = t2 * t;
        result[n] = (2 * t3 - 3 * t2 + 1) * p1.numbers[n] + (t3 - 2 * t2 + t) * m1 + (3 * t2 - 2 * t3) * p2.numbers[n] +
                    (t3 - t2) * m2;
    }
    return std::bit_cast<Pose>(result);
}

static quat About(vec3 axis, float degrees) { return glm::angleAxis(glm::radians(degrees), axis); }
static const vec3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};

// The rightmost factor acts first: roll, then pitch, then turn.
static quat ToRotation(const Angles& angles) {
    return About(Y, angles.turn) * About(X, angles.pitch) * About(Z, -angles.roll);
}

// Reflection in the plane x = 0 keeps rotation about X and reverses it about Y and Z.
static quat MirrorRotation(quat rotation) { return {rotation.w, rotation.x, -rotation.y, -rotation.z}; }

static void PlaceArm(BonePose& bones, const ArmPose& arm, const BodyPlan& plan, Bone upper, bool mirrored) {
    const float raise = std::clamp(arm.raise, -plan.armDrop, plan.armLift);
    // Keeps raise + curl at or above -(armDrop + 14). With an armDrop of 60 and a raise of -50, a
    // curl of -38 becomes -24.
    const float curl = std::max(arm.curl, -(plan.armDrop + 14) - raise);
    // Raised arms forget the resting bend.
    const float hanging = glm::smoothstep(0.0f, 40.0f, -arm.raise);
    // The resting bend counts fully from a raise of -40 downwards, half at -20 and not at all from
    // 0 upwards.
    const float elbow = std::max(arm.elbow, plan.restingElbow * hanging);
    const vec3 forward = glm::cross(RestArmDirection(), Z);
    quat rotations[3] = {About(X, -arm.swing) * About(Z, raise + RestArmAngle), About(Z, curl) * About(forward, elbow),
                         About(Z, arm.wrist)};
    for (int i = 0; i < 3; ++i) bones[int(upper) + i].rotation = mirrored ? MirrorRotation(rotations[i]) : rotations[i];
}

// Bends hip and knee so that the ankle reaches its place.
static void PlaceLeg(BonePose& bones, const FootPose& foot, const Skeleton& skeleton, Bone thigh, float side) {
    const Bone shinBone = Bone(int(thigh) + 1), footBone = Bone(int(thigh) + 2);
    const float half = skeleton[thigh].y - skeleton[shinBone].y, leg = half * 2;
    const BoneTransform& hips = bones[int(Bone::Hips)];
    const vec3 target = skeleton[footBone] + vec3(foot.side * side, foot.lift, foot.forward) * leg;
    // The hips must already be placed here. Root is left out on both sides, so jump, turn and
    // squash carry the whole leg along.
    const vec3 hip = hips.translation + hips.rotation * skeleton.LocalPosition(thigh);
    const vec3 reach = glm::conjugate(hips.rotation) * (target - hip);
    // A target out of reach keeps its direction, and the ankle stops short of it. Staying below
    // the full length also keeps acos in its domain.
    const float distance = std::clamp(glm::length(reach), leg * 0.3f, leg * 0.999f);
    // Half the distance over half the leg is the cosine at the hip: a distance of 0.8 legs gives
    // about 37 degrees, and the knee bends by twice that.
    const float bend = glm::degrees(std::acos(distance / leg));  // thigh and shin are equally long
    const vec3 down{0, -1, 0};
    const quat thighRotation = glm::rotation(down, glm::normalize(reach)) * About(X, -bend);
    const quat shinRotation = About(X, 2 * bend);
    bones[int(thigh)].rotation = thighRotation;
    bones[int(shinBone)].rotation = shinRotation;
    // Undoes the rotations above the foot, so that a planted sole stays flat however the leg
    // bends.
    bones[int(footBone)].rotation = glm::conjugate(hips.rotation * thighRotation * shinRotation) * About(X, foot.pitch);
}

std::vector<BonePose> BakeClip(const Clip& clip, const BodyPlan& plan) {
    const Skeleton skeleton = BuildSkeleton(plan);
    const int frames = std::max(int(std::lround(clip.Duration() * FramesPerSecond)), 1);
    // For Trot, made for 0.27, a leg of 0.36 gives 0.75: fewer leg lengths, but the same metres.
    const float reach = clip.legLength > 0 ? std::clamp(clip.legLength / plan.legLength, 0.5f, 1.4f) : 1;
    auto poseOf = [&](int frame) {
        Pose pose = SamplePose(clip, clip.Duration() * float(frame) / frames);
        pose.footL.forward *= reach;
        pose.footR.forward *= reach;
        return pose;
    };

    std::vector<BonePose> result(frames + 1);
    float bounce = 0, drag = 0;
    // The first round only brings the loose parts into swing; the second is kept.
    for (int step = -frames; step <= frames; ++step) {
        const int frame = step < 0 ? step + frames : step;
        // Frame 0 looks back to frames - 1, because the last frame shows the same moment of a loop
        // as frame 0.
        const Pose pose = poseOf(frame), previous = poseOf(frame ? frame - 1 : frames - 1);
        const float height = pose.jump + pose.hipUp * plan.legLength - pose.squash,
                    heightBefore = previous.jump + previous.hipUp * plan.legLength - previous.squash;
        // Spin jumps from about 720 back to 0 at the wrap, which would otherwise count as a
        // violent turn.
        const float turned = frame ? pose.turn - previous.turn : 0;
        // Closes 35% of the gap per step: towards 38, bounce goes 0, 13.3, 21.9.
        bounce += (std::clamp((height - heightBefore) * FramesPerSecond * 26.0f, -38.0f, 38.0f) - bounce) * 0.35f;
        drag += (std::clamp(-turned * 1.3f, -40.0f, 40.0f) - drag) * 0.35f;
        if (step < 0) continue;

        BonePose& bones = result[frame];
        for (int i = 0; i < BoneCount; ++i) bones[i].translation = skeleton.LocalPosition(Bone(i));
        auto bone = [&](Bone name) -> BoneTransform& { return bones[int(name)]; };
        bone(Bone::Root).translation.y = pose.jump;
        bone(Bone::Root).rotation = About(Y, pose.turn);
        // Widening by half the squash roughly keeps the volume: 0.1 gives 1.05 * 1.05 * 0.9 =
        // 0.99.
        bone(Bone::Root).scale = {1 + pose.squash * 0.5f, 1 - pose.squash, 1 + pose.squash * 0.5f};
        bone(Bone::Hips).translation += vec3(pose.hipSide, pose.hipUp, pose.hipForward) * plan.legLength;
        bone(Bone::Hips).rotation = ToRotation(pose.hips);
        const quat chest = ToRotation(pose.chest);
        // Each of the two bones takes half of the bend, so together they make the full chest
        // rotation.
        bone(Bone::Spine).rotation = bone(Bone::Chest).rotation = glm::slerp(quat(1, 0, 0, 0), chest, 0.5f);
        bone(Bone::Head).rotation = ToRotation(pose.head);
        bone(Bone::Head).scale = vec3(pose.headSize);
        PlaceArm(bones, pose.armL, plan, Bone::ArmL, false);
        PlaceArm(bones, pose.armR, plan, Bone::ArmR, true);
        PlaceLeg(bones, pose.footL, skeleton, Bone::ThighL, 1);
        PlaceLeg(bones, pose.footR, skeleton, Bone::ThighR, -1);

        bone(Bone::EarL).rotation = About(Z, -bounce * 0.45f) * About(X, -std::abs(bounce) * 0.3f);
        bone(Bone::EarR).rotation = MirrorRotation(bone(Bone::EarL).rotation);
        bone(Bone::Top).rotation = About(X, -bounce * 0.35f) * About(Z, drag * 0.3f);
        bone(Bone::Tail).rotation = About(Y, pose.tail * 0.6f + drag * 0.5f) * About(X, bounce * 0.5f);
        bone(Bone::TailTip).rotation = About(Y, pose.tail * 0.6f + drag * 0.4f) * About(X, bounce * 0.6f);
    }
    return result;
}

}  // namespace tovrik
