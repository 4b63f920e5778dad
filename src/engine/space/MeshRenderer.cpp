#include "engine/space/MeshRenderer.h"

#include "engine/scene/Transform.h"
#include "engine/space/Animator.h"
#include "engine/space/Model.h"

namespace tovrik {

static const std::shared_ptr<Material>& PlainMaterial() {
    static const auto material = std::make_shared<Material>();
    return material;
}

MeshRenderer::MeshRenderer(std::shared_ptr<const Mesh> m, const std::vector<std::shared_ptr<Material>>& shared)
    : mesh(std::move(m)) {
    places.resize(mesh->parts.size());
    for (std::size_t i = 0; i < places.size(); ++i)
        places[i].shared = i < shared.size() && shared[i] ? shared[i] : PlainMaterial();
}

Bounds MeshRenderer::WorldBounds() const { return mesh->bounds.In(node->Transform().World()); }

Animator* MeshRenderer::MovedBy() const {
    if (!mesh->hasBones) return nullptr;
    if (!animator) animator = node->Find<Animator>(In::Parents, WithInactive);
    return animator;
}

// ---- Materials ----

const std::shared_ptr<Material>& MeshRenderer::SharedMaterial(std::size_t place) const {
    static const std::shared_ptr<Material> none;
    return place < places.size() ? places[place].shared : none;
}

void MeshRenderer::SetSharedMaterial(const std::shared_ptr<Material>& material, std::size_t place) {
    if (place >= places.size()) return;
    places[place].shared = material ? material : PlainMaterial();
    places[place].own = nullptr;
}

Material& MeshRenderer::OwnMaterial(std::size_t place) {
    static Material nowhere;
    if (place >= places.size()) return nowhere = {};
    Place& here = places[place];
    if (!here.own) here.own = std::make_shared<Material>(*here.shared);
    return *here.own;
}

const Material& MeshRenderer::CurrentMaterial(std::size_t place) const {
    if (place >= places.size()) return *PlainMaterial();
    return places[place].own ? *places[place].own : *places[place].shared;
}

void MeshRenderer::Override(std::string_view name, MaterialValue value) { overrides.Set(name, std::move(value)); }

void MeshRenderer::Override(std::size_t place, std::string_view name, MaterialValue value) {
    if (place < places.size()) places[place].overrides.Set(name, std::move(value));
}

MaterialLevels MeshRenderer::Values(std::size_t place) const {
    static const MaterialValues none;
    return {place < places.size() ? places[place].overrides : none, overrides, CurrentMaterial(place).values};
}

// ---- Models ----

Node* AddModel(Node* parent, const std::shared_ptr<const Model>& model) {
    Node* root = parent->AddChild(model->name);
    root->Transform();
    if (!model->skeleton.bones.empty()) root->Add<Animator>(model);
    for (const auto& mesh : model->meshes) {
        std::vector<std::shared_ptr<Material>> materials;
        for (const MeshPart& part : mesh->parts)
            materials.push_back(part.material < 0 ? nullptr : model->materials.at(std::size_t(part.material)));
        root->AddChild(mesh->name)->Add<MeshRenderer>(mesh, std::move(materials));
    }
    return root;
}

Bounds WorldBounds(const Node* node) {
    Bounds all;
    for (const MeshRenderer* renderer : node->FindAll<MeshRenderer>(In::Children, WithInactive))
        all.Add(renderer->WorldBounds());
    return all;
}

}  // namespace tovrik
