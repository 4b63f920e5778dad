// A layer of the picture: one view, and what it shows in the order given. The layers of a target lie on each other.
#pragma once
#include <OgreCamera.h>
#include <OgreMatrix4.h>
#include <OgreRenderQueueListener.h>
#include <OgreRenderable.h>
#include <OgreSceneManager.h>
#include <vector>

#include "engine/display/ShaderValues.h"

namespace tovrik {

// Triangles with a place. OGRE asks it for everything it needs to draw them.
class Shape final : public Ogre::Renderable {
public:
    Ogre::RenderOperation operation;
    std::vector<Ogre::Matrix4> places{Ogre::Matrix4::IDENTITY};  // several: one a bone
    ShaderValues values;                                         // win over those of the layer

    void ShowTriangles(Ogre::VertexData* vertices, Ogre::IndexData* indices);

    const Ogre::MaterialPtr& getMaterial() const override { return noMaterial; }
    void getRenderOperation(Ogre::RenderOperation& wanted) override { wanted = operation; }
    void getWorldTransforms(Ogre::Matrix4* wanted) const override { std::ranges::copy(places, wanted); }
    unsigned short getNumWorldTransforms() const override { return static_cast<unsigned short>(places.size()); }
    Ogre::Real getSquaredViewDepth(const Ogre::Camera*) const override { return 0; }
    const Ogre::LightList& getLights() const override { return noLights; }
    void _updateCustomGpuParameter(const Ogre::GpuProgramParameters::AutoConstantEntry& uniform,
                                   Ogre::GpuProgramParameters* parameters) const override;

private:
    friend class Layer;
    static inline const ShaderValues* ofLayer = nullptr;  // of the one being drawn
    Ogre::MaterialPtr noMaterial;                         // layers are told the pass
    Ogre::LightList noLights;
};

// On a target, from the back to the front.
enum LayerOrder : std::uint8_t { SceneOrder, CopyOrder, InterfaceOrder };

class Layer final : private Ogre::RenderQueueListener {
public:
    Layer();
    ~Layer();
    Layer(const Layer&) = delete;
    Layer& operator=(const Layer&) = delete;

    // Before SetView: a texture gets its lowest row first, like every other picture.
    Ogre::Viewport* ShowOn(Ogre::RenderTarget* target, LayerOrder order);
    void SetView(const Ogre::Affine3& view, const Ogre::Matrix4& projection);

    void Clear() { items.clear(); }
    void Add(const Ogre::Pass* pass, Shape* shape) { items.push_back({pass, shape}); }
    ShaderValues values;

private:
    void preRenderQueues() override;
    void postRenderQueues() override;
    struct Item {
        const Ogre::Pass* pass;
        Shape* shape;
    };
    std::vector<Item> items;
    Ogre::SceneManager* scene;
    Ogre::Camera* camera;
    bool isTexture = false;
};

}  // namespace tovrik
