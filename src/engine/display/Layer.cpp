#include "engine/display/Layer.h"

#include <OgrePass.h>
#include <OgreRenderTarget.h>
#include <OgreRoot.h>
#include <OgreSceneNode.h>
#include <OgreViewport.h>

namespace tovrik {

Layer::Layer() : scene(Ogre::Root::getSingleton().createSceneManager()), camera(scene->createCamera("Camera")) {
    scene->getRootSceneNode()->attachObject(camera);
    scene->addRenderQueueListener(this);
}

Layer::~Layer() {
    scene->removeRenderQueueListener(this);
    Ogre::Root::getSingleton().destroySceneManager(scene);
}

Ogre::Viewport* Layer::ShowOn(Ogre::RenderTarget* target, int order) {
    Ogre::Viewport* viewport = target->addViewport(camera, order);
    viewport->setOverlaysEnabled(false);
    viewport->setShadowsEnabled(false);
    viewport->setClearEveryFrame(false);
    return viewport;
}

void Layer::SetView(const Ogre::Affine3& view, const Ogre::Matrix4& projection) {
    camera->setCustomViewMatrix(true, view);
    camera->setCustomProjectionMatrix(true, projection);
}

void Layer::preRenderQueues() {
    if (beforeDrawing) beforeDrawing();
}

void Layer::postRenderQueues() {
    for (const Item& item : items) scene->_injectRenderWithPass(const_cast<Ogre::Pass*>(item.pass), item.shape, false);
}

}  // namespace tovrik
