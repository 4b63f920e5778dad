// Draws the world in space: mirrors the state of `engine/space` into shapes once a frame, and shows them to every
// camera. OGRE counts right-handed; the views turn the game's left-handed space round, and nothing else has to.
#pragma once
#include <OgreTexture.h>
#include <map>
#include <memory>
#include <vector>

#include "engine/display/GraphicsMeshes.h"
#include "engine/display/Layer.h"
#include "engine/display/SurfaceLooks.h"

namespace tovrik {

class Camera;
class GraphicsTextures;
class InterfaceDrawer;
class MeshRenderer;
class ParticleSystem;

class SpaceDrawer {
public:
    SpaceDrawer(GraphicsTextures& t, InterfaceDrawer& i);
    ~SpaceDrawer();

    // The main camera's picture goes there from now on.
    void ShowOn(Ogre::RenderTarget* target);
    void Update();  // before each picture

private:
    struct Surface;  // a part of a mesh
    struct Cloud;    // of particles
    struct View;     // of an off-screen camera
    void UpdateSurfaces();
    void UpdateSurface(const MeshRenderer& renderer, std::size_t place, Surface& surface);
    SurfacePictures FindPictures(const MaterialLevels& from, const Box& seen, ShaderValues& to);
    void UpdateShadows();
    void UpdateClouds(const Camera& main);
    void UpdateOffScreen();
    void Show(const Camera& camera, Layer& layer, bool isOffScreen);
    void ShowSolid(const Camera& camera, Layer& layer);
    void ShowGlass(const Camera& camera, Layer& layer);

    GraphicsTextures& textures;
    InterfaceDrawer& interfaceDrawer;
    GraphicsMeshes meshes;
    Ogre::TexturePtr shadowMap;
    SurfaceLooks looks;
    Layer main, shadows;
    Ogre::RenderTarget* target = nullptr;
    Ogre::Viewport* viewport = nullptr;

    std::vector<std::unique_ptr<Surface>> surfaces;  // the first `surfaceCount` are of this frame
    std::size_t surfaceCount = 0;
    std::vector<std::unique_ptr<Cloud>> clouds;  // likewise
    std::size_t cloudCount = 0;
    std::map<const Camera*, std::unique_ptr<View>> views;
};

}  // namespace tovrik
