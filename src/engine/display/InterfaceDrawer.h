// Draws what the interface's canvases hand over, on top of the 3D picture.
#pragma once
#include <OgreMaterial.h>
#include <OgreTexture.h>
#include <map>
#include <memory>
#include <vector>

#include "engine/display/Layer.h"

namespace tovrik {

struct DrawCommand;
struct Texture;

class InterfaceDrawer {
public:
    explicit InterfaceDrawer(Ogre::RenderTarget* target);
    ~InterfaceDrawer();
    void Update();  // before each picture: takes over what changed

private:
    void CopyTexture(int number, const Texture& texture);
    const Ogre::Pass* PassFor(const DrawCommand& command) const;

    Layer layer;
    std::vector<std::unique_ptr<Shape>> shapes;
    struct Buffers;
    std::vector<std::unique_ptr<Buffers>> buffers;  // one a canvas
    Ogre::MaterialPtr standard;
    struct Page {
        Ogre::TexturePtr texture;
        Ogre::MaterialPtr material;
    };
    std::map<int, Page> pages;  // by the numbers of Textures
};

}  // namespace tovrik
