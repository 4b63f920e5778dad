// Pose: where the bones of a model are. Filled by adding clips; their weights count against each other.
#pragma once
#include <memory>
#include <vector>

#include "engine/space/Model.h"

namespace tovrik {

class Pose {
public:
    explicit Pose(std::shared_ptr<const Model> m);

    void Clear();
    void Add(const Clip& clip, float time, float weight);
    void Finish();  // places the bones; without any clip they rest

    // As of the last Finish. A bone's axes and origin, seen from the model.
    const std::vector<Frame3D>& Bones() const { return bones; }
    // Where it takes a vertex of the model that rests on it.
    Frame3D Skin(std::size_t bone) const { return bones[bone].Nest(model->skeleton.bones[bone].fromModel); }

private:
    std::shared_ptr<const Model> model;
    std::vector<BonePlace> moved;  // from the rest, weighted sums
    std::vector<Frame3D> bones;
    float total = 0;
};

}  // namespace tovrik
