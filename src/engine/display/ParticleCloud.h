// The particles of one system as squares turned towards the eye, in one go.
#pragma once
#include <OgreMaterial.h>

#include "engine/display/Layer.h"
#include "engine/scene/Geometry3D.h"

namespace tovrik {

class GraphicsTextures;
class ParticleSystem;

class ParticleCloud {
public:
    ParticleCloud();
    void Update(const ParticleSystem& system, const Frame3D& eye, GraphicsTextures& textures);
    void AddTo(Layer& layer);

private:
    void Reserve(std::size_t particles);
    Shape shape;
    Ogre::VertexData vertices;
    Ogre::IndexData indices;
    std::size_t room = 0;
    Ogre::TexturePtr picture;
    bool shines = false;
    Ogre::MaterialPtr material;
};

}  // namespace tovrik
