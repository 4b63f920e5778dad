#include "engine/display/ParticleCloud.h"

#include <OgreHardwareBufferManager.h>

#include "engine/scene/Transform.h"
#include "engine/space/ParticleSystem.h"

namespace tovrik {

namespace {
struct Corner {
    Vec3 position;
    Vec2 uv;
    std::uint32_t colour;
};
}  // namespace

ParticleCloud::ParticleCloud() {
    Ogre::VertexDeclaration* layout = vertices.vertexDeclaration;
    layout->addElement(0, offsetof(Corner, position), Ogre::VET_FLOAT3, Ogre::VES_POSITION);
    layout->addElement(0, offsetof(Corner, uv), Ogre::VET_FLOAT2, Ogre::VES_TEXTURE_COORDINATES);
    layout->addElement(0, offsetof(Corner, colour), Ogre::VET_UBYTE4_NORM, Ogre::VES_DIFFUSE);
    shape.ShowTriangles(&vertices, &indices);
}

void ParticleCloud::Reserve(std::size_t particles) {
    if (particles <= room) return;
    room = particles * 3 / 2;
    auto& buffers = Ogre::HardwareBufferManager::getSingleton();
    vertices.vertexBufferBinding->setBinding(
        0,
        buffers.createVertexBuffer(sizeof(Corner), room * 4, Ogre::HardwareBuffer::HBU_DYNAMIC_WRITE_ONLY_DISCARDABLE));
    std::vector<std::uint32_t> order;
    order.reserve(room * 6);
    for (std::uint32_t first = 0; first < room * 4; first += 4)
        order.insert(order.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
    indices.indexBuffer = buffers.createIndexBuffer(Ogre::HardwareIndexBuffer::IT_32BIT, order.size(),
                                                    Ogre::HardwareBuffer::HBU_STATIC_WRITE_ONLY);
    indices.indexBuffer->writeData(0, order.size() * sizeof(std::uint32_t), order.data(), true);
}

void ParticleCloud::Update(const ParticleSystem& system, const Frame3D& eye) {
    Reserve(system.Particles().size());
    const Frame3D place = system.settings.staysInWorld ? Frame3D{} : system.node->Transform().World();
    const Vec3 right = eye.x.Normalised(), up = eye.y.Normalised();
    static std::vector<Corner> corners;
    corners.resize(system.Particles().size() * 4);
    Corner* next = corners.data();
    for (const Particle& particle : system.Particles()) {
        const float angle = particle.angle * DegreesToRadians, half = system.SizeOf(particle) / 2;
        const Vec3 x = (right * std::cos(angle) + up * std::sin(angle)) * half;
        const Vec3 y = (up * std::cos(angle) - right * std::sin(angle)) * half;
        const Vec3 centre = place.Out(particle.position);
        const std::uint32_t colour = system.ColourOf(particle).Packed();
        *next++ = {centre - x - y, {0, 0}, colour};
        *next++ = {centre + x - y, {1, 0}, colour};
        *next++ = {centre + x + y, {1, 1}, colour};
        *next++ = {centre - x + y, {0, 1}, colour};
    }
    vertices.vertexCount = corners.size();
    indices.indexCount = system.Particles().size() * 6;
    vertices.vertexBufferBinding->getBuffer(0)->writeData(0, corners.size() * sizeof(Corner), corners.data(), true);
}

}  // namespace tovrik
