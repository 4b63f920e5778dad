// The particles of one system as squares turned towards the eye, in one go.
#pragma once
#include "engine/display/Layer.h"
#include "engine/scene/Geometry3D.h"

namespace tovrik {

class ParticleSystem;

class ParticleCloud {
public:
    ParticleCloud();
    void Update(const ParticleSystem& system, const Frame3D& eye);
    Shape shape;

private:
    void Reserve(std::size_t particles);
    Ogre::VertexData vertices;
    Ogre::IndexData indices;
    std::size_t room = 0;
};

}  // namespace tovrik
