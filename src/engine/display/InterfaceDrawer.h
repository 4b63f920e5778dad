// Draws what the interface's canvases hand over: those of the screen on top of everything, those in the world among
// the things there.
#pragma once
#include <OgreMaterial.h>
#include <map>
#include <memory>
#include <tuple>

#include "engine/display/Layer.h"

namespace tovrik {

class Canvas;
class GraphicsTextures;
struct DrawCommand;

class InterfaceDrawer {
public:
    explicit InterfaceDrawer(const GraphicsTextures& t);
    ~InterfaceDrawer();

    void ShowOn(Ogre::RenderTarget* target) { layer.ShowOn(target, InterfaceOrder); }
    void Update();  // before each picture: takes over what changed
    // A canvas in the world, as of the last Update.
    void AddTo(Layer& world, const Canvas& canvas, const Ogre::Matrix4& place);

private:
    struct Buffers;
    void Add(Layer& to, const Canvas& canvas, const Ogre::Matrix4* placeInWorld);
    const Ogre::Pass* PassFor(const DrawCommand& command, bool isInWorld);

    const GraphicsTextures& textures;
    Layer layer;
    std::map<const Canvas*, std::unique_ptr<Buffers>> buffers;
    struct Look {
        Ogre::TexturePtr texture, sceneCopy, blurredScene;
        Ogre::MaterialPtr material;
    };
    std::map<std::tuple<int, int, bool>, Look> looks;  // by material, texture, and whether in the world
};

}  // namespace tovrik
