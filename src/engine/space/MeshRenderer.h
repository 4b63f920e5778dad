// MeshRenderer: shows a mesh at its node's place, one material for each of its parts.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/space/Listed.h"
#include "engine/space/Material.h"
#include "engine/space/Mesh.h"

namespace tovrik {

class Animator;
struct Model;

class MeshRenderer final : public Listed<MeshRenderer> {
public:
    explicit MeshRenderer(std::shared_ptr<const Mesh> m, const std::vector<std::shared_ptr<Material>>& shared = {});

    bool castsShadow = true;
    bool receivesShadow = false;

    const std::shared_ptr<const Mesh>& GetMesh() const { return mesh; }
    Bounds WorldBounds() const;  // right at once; of the mesh at rest, whatever its bones do
    Animator* MovedBy() const;   // the bones' mover, on its node or above; none: the mesh rests

    // ---- Materials, one a part of the mesh ----
    // A place that isn't there gives an empty material and changes nothing.
    std::size_t MaterialCount() const { return places.size(); }
    const std::shared_ptr<Material>& SharedMaterial(std::size_t place = 0) const;  // what is set here is seen by all
    void SetSharedMaterial(const std::shared_ptr<Material>& material, std::size_t place = 0);  // ends its own copy
    Material& OwnMaterial(std::size_t place = 0);  // a copy for this renderer alone, made when first asked for
    const Material& CurrentMaterial(std::size_t place = 0) const;

    // Overrides win over the material. The ones for all places lie below those of one place.
    void Override(std::string_view name, MaterialValue value);
    void Override(std::size_t place, std::string_view name, MaterialValue value);
    MaterialLevels Values(std::size_t place = 0) const;  // as drawn, until any of them changes

private:
    struct Place {
        std::shared_ptr<Material> shared, own;
        MaterialValues overrides;
    };
    std::shared_ptr<const Mesh> mesh;
    std::vector<Place> places;
    MaterialValues overrides;
    mutable Ref<Animator> animator;
};

// A child node with the whole model: an Animator on it when there are bones, and below it a MeshRenderer for each mesh,
// on a node with the mesh's name.
Node* AddModel(Node* parent, const std::shared_ptr<const Model>& model);

// Round all renderers on a node and below, inactive ones included; empty without any.
Bounds WorldBounds(const Node* node);

}  // namespace tovrik
