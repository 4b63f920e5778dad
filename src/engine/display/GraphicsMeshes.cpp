#include "engine/display/GraphicsMeshes.h"

#include <OgreHardwareBufferManager.h>
#include <algorithm>
#include <span>

namespace tovrik {

static std::unique_ptr<GraphicsMesh> Copy(const Mesh& mesh) {
    constexpr auto use = Ogre::HardwareBuffer::HBU_STATIC_WRITE_ONLY;
    auto& buffers = Ogre::HardwareBufferManager::getSingleton();
    auto copy = std::make_unique<GraphicsMesh>();

    Ogre::VertexDeclaration* layout = copy->vertices.vertexDeclaration;
    layout->addElement(0, offsetof(MeshVertex, position), Ogre::VET_FLOAT3, Ogre::VES_POSITION);
    layout->addElement(0, offsetof(MeshVertex, normal), Ogre::VET_FLOAT3, Ogre::VES_NORMAL);
    layout->addElement(0, offsetof(MeshVertex, uv), Ogre::VET_FLOAT2, Ogre::VES_TEXTURE_COORDINATES);
    layout->addElement(0, offsetof(MeshVertex, colour), Ogre::VET_UBYTE4_NORM, Ogre::VES_DIFFUSE);
    if (mesh.hasBones) {
        layout->addElement(0, offsetof(MeshVertex, bones), Ogre::VET_UBYTE4, Ogre::VES_BLEND_INDICES);
        layout->addElement(0, offsetof(MeshVertex, weights), Ogre::VET_FLOAT4, Ogre::VES_BLEND_WEIGHTS);
    }
    copy->vertices.vertexCount = mesh.vertices.size();
    if (mesh.vertices.empty() || mesh.indices.empty()) return copy;
    const auto vertices = buffers.createVertexBuffer(sizeof(MeshVertex), mesh.vertices.size(), use);
    vertices->writeData(0, mesh.vertices.size() * sizeof(MeshVertex), mesh.vertices.data(), true);
    copy->vertices.vertexBufferBinding->setBinding(0, vertices);

    const auto indices = buffers.createIndexBuffer(Ogre::HardwareIndexBuffer::IT_32BIT, mesh.indices.size(), use);
    indices->writeData(0, mesh.indices.size() * sizeof(std::uint32_t), mesh.indices.data(), true);
    for (const MeshPart& part : mesh.parts) {
        auto& data = copy->parts.emplace_back(std::make_unique<Ogre::IndexData>());
        data->indexBuffer = indices;
        data->indexStart = part.firstIndex;
        data->indexCount = part.indexCount;
        Box& seen = copy->seen.emplace_back(Vec2{1e9f, 1e9f}, Vec2{-1e9f, -1e9f});
        for (const std::uint32_t index : std::span(mesh.indices).subspan(part.firstIndex, part.indexCount)) {
            const Vec2 uv = mesh.vertices[index].uv;
            seen = {{std::min(seen.min.x, uv.x), std::min(seen.min.y, uv.y)},
                    {std::max(seen.max.x, uv.x), std::max(seen.max.y, uv.y)}};
        }
    }
    return copy;
}

GraphicsMesh& GraphicsMeshes::Find(const std::shared_ptr<const Mesh>& mesh) {
    auto& copy = copies[mesh.get()];
    if (!copy.mesh || copy.source.expired()) copy = {mesh, tovrik::Copy(*mesh)};
    return *copy.mesh;
}

void GraphicsMeshes::FreeUnused() {
    std::erase_if(copies, [](const auto& entry) { return entry.second.source.expired(); });
}

}  // namespace tovrik
