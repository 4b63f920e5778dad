// Pose: where the bones of a model are. Filled by adding clips; their weights count against each other.
// BoneClip: a clip that knows the bones it moves on one skeleton.
#pragma once
#include <memory>
#include <vector>

#include "engine/space/Model.h"

namespace tovrik {

struct BoneClip {
    BoneClip() = default;
    BoneClip(std::shared_ptr<const Clip> c, const Skeleton& skeleton);
    explicit operator bool() const { return clip != nullptr; }
    const Clip* operator->() const { return clip.get(); }

    std::shared_ptr<const Clip> clip;
    std::vector<int> bones;  // one a track; -1: the skeleton has none of that name
};

class Pose {
public:
    explicit Pose(std::shared_ptr<const Model> m);

    void Clear();
    void Add(const BoneClip& clip, float time, float weight);  // of this model's skeleton
    void Finish();                                             // places the bones; without any clip they rest

    // As it was finished last, to be left slowly: kept until the next Keep.
    void Keep() { kept = shown; }
    void AddKept(float weight);

    // As of the last Finish. A bone's axes and origin, seen from the model.
    const std::vector<Frame3D>& Bones() const { return bones; }
    // Where each takes a vertex of the model that rests on it.
    const std::vector<Frame3D>& Skins() const { return skins; }

private:
    void Mix(const std::vector<BonePlace>& places, float weight);

    std::shared_ptr<const Model> model;
    std::vector<BonePlace> now;    // from the rest, by the clip that is being added
    std::vector<BonePlace> moved;  // likewise, weighted sums
    std::vector<BonePlace> shown, kept;
    std::vector<Frame3D> bones, skins;
    float total = 0;
};

}  // namespace tovrik
