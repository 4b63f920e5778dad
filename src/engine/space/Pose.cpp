#include "engine/space/Pose.h"

#include <algorithm>

namespace tovrik {

BoneClip::BoneClip(std::shared_ptr<const Clip> c, const Skeleton& skeleton) : clip(std::move(c)) {
    if (!clip) return;
    bones.reserve(clip->tracks.size());
    for (const Clip::Track& track : clip->tracks) bones.push_back(skeleton.Find(track.bone));
}

Pose::Pose(std::shared_ptr<const Model> m) : model(std::move(m)) {
    Clear();
    Finish();
}

void Pose::Clear() {
    moved.assign(model->skeleton.bones.size(), {.rotation = {0, 0, 0, 0}, .scale = {}});
    total = 0;
}

// Opposite quaternions are the same turn: each is added on the side where the sum already lies.
static void AddTurn(Quaternion& sum, Quaternion turn, float weight) {
    const float side = sum.x * turn.x + sum.y * turn.y + sum.z * turn.z + sum.w * turn.w;
    const float k = side < 0 ? -weight : weight;
    sum = {sum.x + turn.x * k, sum.y + turn.y * k, sum.z + turn.z * k, sum.w + turn.w * k};
}

static Quaternion Between(Quaternion a, Quaternion b, float part) {
    Quaternion sum{0, 0, 0, 0};
    AddTurn(sum, a, 1 - part);
    AddTurn(sum, b, part);
    return sum.Normalised();
}

void Pose::Add(const BoneClip& clip, float time, float weight) {
    if (weight <= 0) return;
    total += weight;
    now.assign(moved.size(), {});
    for (std::size_t i = 0; i < clip.bones.size(); ++i) {
        if (clip.bones[i] < 0) continue;
        const Clip::Track& track = clip->tracks[i];
        const auto after = std::ranges::upper_bound(track.times, time);
        const std::size_t next = std::min(std::size_t(after - track.times.begin()), track.times.size() - 1);
        const std::size_t before = next > 0 ? next - 1 : 0;
        const float span = track.times[next] - track.times[before];
        const float part = span > 0 ? std::clamp((time - track.times[before]) / span, 0.0f, 1.0f) : 0;
        BonePlace& place = now[std::size_t(clip.bones[i])];
        if (!track.positions.empty()) place.position = Lerp(track.positions[before], track.positions[next], part);
        if (!track.rotations.empty()) place.rotation = Between(track.rotations[before], track.rotations[next], part);
        if (!track.scales.empty()) place.scale = Lerp(track.scales[before], track.scales[next], part);
    }
    Mix(now, weight);
}

void Pose::AddKept(float weight) {
    if (weight <= 0 || kept.size() != moved.size()) return;
    total += weight;
    Mix(kept, weight);
}

void Pose::Mix(const std::vector<BonePlace>& places, float weight) {
    for (std::size_t i = 0; i < moved.size(); ++i) {
        moved[i].position += places[i].position * weight;
        moved[i].scale += places[i].scale * weight;
        AddTurn(moved[i].rotation, places[i].rotation, weight);
    }
}

void Pose::Finish() {
    shown.resize(moved.size());
    bones.resize(moved.size());
    skins.resize(moved.size());
    for (std::size_t i = 0; i < moved.size(); ++i) {
        const Bone& bone = model->skeleton.bones[i];
        BonePlace& move = shown[i];
        move = {};
        if (total > 0)
            move = {moved[i].position * (1 / total), moved[i].rotation.Normalised(), moved[i].scale * (1 / total)};
        Frame3D own = Frame3D::Of(bone.rest.position + move.position, bone.rest.rotation * move.rotation,
                                  bone.rest.scale * move.scale);
        if (bone.socket) own = bone.socket->Nest(own);
        bones[i] = bone.parent < 0 ? own : bones[std::size_t(bone.parent)].Nest(own);
        skins[i] = bones[i].Nest(bone.fromModel);
    }
}

}  // namespace tovrik
