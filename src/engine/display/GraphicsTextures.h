// The graphics card's copies of pictures: of the interface's textures by number, and of the pixels that materials hold.
#pragma once
#include <OgreTexture.h>
#include <map>
#include <memory>

#include "engine/interface/Geometry.h"
#include "engine/space/DrawnPixels.h"

namespace tovrik {

struct Texture;

class GraphicsTextures {
public:
    GraphicsTextures();
    void TakeChanges();  // before each picture

    Ogre::TexturePtr Find(int number) const;  // none once it is freed
    float StretchOf(int number) const;        // from parts of its room to parts of the rows that it has so far
    // With smaller copies for the distance; kept as long as the pixels are. Of flat ones (see DrawnPixels) it may hold
    // no more than what is seen, and that for some seconds.
    struct PartOfPicture {
        Ogre::TexturePtr texture;
        Box part{{0, 0}, {1, 1}};  // of the picture, that the texture holds
    };
    PartOfPicture Find(const std::shared_ptr<const Pixels>& pixels, const Box& seen = {{0, 0}, {1, 1}});

    // The world in space as it is just drawn, for shaders that name them; none while nobody wants them.
    Ogre::TexturePtr sceneCopy, blurredScene;

private:
    void TakeChange(int number, const Texture& texture);
    struct Numbered {
        Ogre::TexturePtr texture;
        int changes = 0;
        float stretch = 1;
    };
    std::map<int, Numbered> numbered;
    struct Copy {
        std::weak_ptr<const Pixels> source;
        Ogre::TexturePtr texture;
        double lastUsed = 0;  // in the world's real time
    };
    std::map<std::pair<const Pixels*, DrawnPixels::Area>, Copy> copies;
};

}  // namespace tovrik
