#include "engine/display/Layer.h"

#include <OgrePass.h>
#include <OgreRenderWindow.h>
#include <OgreRoot.h>
#include <OgreSceneNode.h>
#include <OgreViewport.h>

namespace tovrik {

// ---- Shape ----

void Shape::ShowTriangles(Ogre::VertexData* vertices, Ogre::IndexData* indices) {
    operation.vertexData = vertices;
    operation.indexData = indices;
    operation.useIndexes = true;
    operation.operationType = Ogre::RenderOperation::OT_TRIANGLE_LIST;
}

void Shape::_updateCustomGpuParameter(const Ogre::GpuProgramParameters::AutoConstantEntry& uniform,
                                      Ogre::GpuProgramParameters* parameters) const {
    static constexpr std::array<float, ShaderValues::MostNumbers> zero{};
    const auto* numbers = values.Find(uniform.data);
    if (!numbers && ofLayer) numbers = ofLayer->Find(uniform.data);
    const float* n = (numbers ? *numbers : zero).data();
    if (uniform.elementCount < ShaderValues::MostNumbers)
        return parameters->_writeRawConstants(uniform.physicalIndex, n, uniform.elementCount);
    const Ogre::Matrix4 matrix(n[0], n[1], n[2], n[3], n[4], n[5], n[6], n[7], n[8], n[9], n[10], n[11], n[12], n[13],
                               n[14], n[15]);
    parameters->_writeRawConstant(uniform.physicalIndex, matrix, ShaderValues::MostNumbers);
}

// ---- Layer ----

Layer::Layer() : scene(Ogre::Root::getSingleton().createSceneManager()), camera(scene->createCamera("Camera")) {
    scene->getRootSceneNode()->attachObject(camera);
    scene->addRenderQueueListener(this);
}

Layer::~Layer() {
    scene->removeRenderQueueListener(this);
    Ogre::Root::getSingleton().destroySceneManager(scene);
}

Ogre::Viewport* Layer::ShowOn(Ogre::RenderTarget* target, LayerOrder order) {
    isTexture = !dynamic_cast<Ogre::RenderWindow*>(target);
    Ogre::Viewport* viewport = target->addViewport(camera, order);
    viewport->setOverlaysEnabled(false);
    viewport->setShadowsEnabled(false);
    viewport->setClearEveryFrame(false);
    return viewport;
}

void Layer::SetView(const Ogre::Affine3& view, const Ogre::Matrix4& projection) {
    // OGRE draws textures upside down; turning the view beforehand makes up for it.
    static const Ogre::Matrix4 upsideDown(1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1);
    const Ogre::Matrix4 turned = isTexture ? upsideDown * projection : projection;
    camera->setCustomViewMatrix(true, view);
    camera->setCustomProjectionMatrix(true, turned);
}

void Layer::preRenderQueues() {
    if (isTexture) Ogre::Root::getSingleton().getRenderSystem()->setInvertVertexWinding(true);
}

void Layer::postRenderQueues() {
    Shape::ofLayer = &values;
    for (const Item& item : items) scene->_injectRenderWithPass(const_cast<Ogre::Pass*>(item.pass), item.shape, false);
    Shape::ofLayer = nullptr;
    if (isTexture) Ogre::Root::getSingleton().getRenderSystem()->setInvertVertexWinding(false);
}

}  // namespace tovrik
