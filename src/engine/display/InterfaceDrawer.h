// Draws what the interface's canvases hand over, on top of the 3D picture.
#pragma once
#include <OgreTexture.h>
#include <memory>
#include <vector>

#include "engine/display/Layer.h"

namespace tovrik {

struct DrawList;

class InterfaceDrawer {
public:
    explicit InterfaceDrawer(Ogre::RenderTarget* target);
    ~InterfaceDrawer();
    void Update();  // before each picture: takes over what changed

private:
    void UpdateLetters();
    void Upload(const DrawList& list);
    const Ogre::Pass* PassFor(int material) const;

    Layer layer;
    std::vector<std::unique_ptr<Shape>> shapes;
    struct Buffers;
    std::vector<std::unique_ptr<Buffers>> buffers;  // one a canvas
    Ogre::TexturePtr letters;
    Ogre::MaterialPtr plain, text;
};

}  // namespace tovrik
