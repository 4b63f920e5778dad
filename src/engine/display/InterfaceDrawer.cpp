#include "engine/display/InterfaceDrawer.h"

#include <OgreHardwareBufferManager.h>
#include <OgreHardwarePixelBuffer.h>
#include <OgreMaterialManager.h>
#include <OgrePass.h>
#include <OgreTechnique.h>
#include <OgreTextureManager.h>
#include <OgreTextureUnitState.h>

#include "engine/display/Shaders.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Textures.h"

namespace tovrik {

// The triangles of one canvas on the graphics side. Grows, and never shrinks.
struct InterfaceDrawer::Buffers {
    Ogre::VertexData vertices;
    std::vector<std::unique_ptr<Ogre::IndexData>> commands;
    std::size_t vertexRoom = 0, indexRoom = 0;
    Ogre::HardwareIndexBufferSharedPtr indices;

    Buffers() {
        Ogre::VertexDeclaration* layout = vertices.vertexDeclaration;
        layout->addElement(0, offsetof(Vertex, position), Ogre::VET_FLOAT2, Ogre::VES_POSITION);
        layout->addElement(0, offsetof(Vertex, uv), Ogre::VET_FLOAT2, Ogre::VES_TEXTURE_COORDINATES);
        layout->addElement(0, offsetof(Vertex, colour), Ogre::VET_UBYTE4_NORM, Ogre::VES_DIFFUSE);
        layout->addElement(0, offsetof(Vertex, shape), Ogre::VET_UBYTE4_NORM, Ogre::VES_SPECULAR);
    }

    void Upload(const DrawList& list) {
        constexpr auto use = Ogre::HardwareBuffer::HBU_DYNAMIC_WRITE_ONLY_DISCARDABLE;
        auto& manager = Ogre::HardwareBufferManager::getSingleton();
        if (list.vertices.size() > vertexRoom) {
            vertexRoom = list.vertices.size() * 3 / 2;
            vertices.vertexBufferBinding->setBinding(0, manager.createVertexBuffer(sizeof(Vertex), vertexRoom, use));
        }
        if (list.indices.size() > indexRoom) {
            indexRoom = list.indices.size() * 3 / 2;
            indices = manager.createIndexBuffer(Ogre::HardwareIndexBuffer::IT_32BIT, indexRoom, use);
        }
        vertices.vertexCount = list.vertices.size();
        vertices.vertexBufferBinding->getBuffer(0)->writeData(0, list.vertices.size() * sizeof(Vertex),
                                                              list.vertices.data(), true);
        indices->writeData(0, list.indices.size() * sizeof(std::uint32_t), list.indices.data(), true);
    }
};

InterfaceDrawer::InterfaceDrawer(Ogre::RenderTarget* target) {
    layer.ShowOn(target, 10);
    standard = CreateMaterial("Interface", "Interface", "Interface");
    if (!standard) return;
    Ogre::Pass* pass = standard->getTechnique(0)->getPass(0);
    pass->setSceneBlending(Ogre::SBF_ONE, Ogre::SBF_ONE_MINUS_SOURCE_ALPHA);
    pass->setDepthCheckEnabled(false);
    pass->setDepthWriteEnabled(false);
    pass->setCullingMode(Ogre::CULL_NONE);
    pass->getVertexProgramParameters()->setNamedAutoConstant("place",
                                                             Ogre::GpuProgramParameters::ACT_WORLDVIEWPROJ_MATRIX);
    if (!IsUsable(standard)) standard = nullptr;
}

InterfaceDrawer::~InterfaceDrawer() = default;

void InterfaceDrawer::CopyTexture(int number, const Texture& from) {
    Page& page = pages[number];
    const auto width = Ogre::uint32(from.width), height = Ogre::uint32(from.height);
    if (page.texture && (from.isFreed || page.texture->getWidth() != width || page.texture->getHeight() != height)) {
        if (page.material) Ogre::MaterialManager::getSingleton().remove(page.material);
        Ogre::TextureManager::getSingleton().remove(page.texture);
        page = {};
    }
    if (from.isFreed) return void(pages.erase(number));
    if (from.isView) return;
    if (!page.texture) {
        const std::string name = "Interface." + std::to_string(number);
        page.texture = Ogre::TextureManager::getSingleton().createManual(
            name, "General", Ogre::TEX_TYPE_2D, width, height, 0, Ogre::PF_BYTE_RGBA, Ogre::TU_DYNAMIC_WRITE_ONLY);
        if (standard) {
            page.material = standard->clone(name);
            Ogre::TextureUnitState* unit = page.material->getTechnique(0)->getPass(0)->createTextureUnitState();
            unit->setTexture(page.texture);
            unit->setTextureAddressingMode(Ogre::TextureUnitState::TAM_CLAMP);
            unit->setTextureFiltering(Ogre::TFO_BILINEAR);
            page.material->load();
        }
    }
    const PixelArea& area = from.changed;
    if (area.IsEmpty()) return;
    const Ogre::Box box(Ogre::uint32(area.left), Ogre::uint32(area.bottom), Ogre::uint32(area.right),
                        Ogre::uint32(area.top));
    auto* pixels = const_cast<std::uint8_t*>(from.pixels.data());
    page.texture->getBuffer()->blitFromMemory(
        Ogre::PixelBox(width, height, 1, Ogre::PF_BYTE_RGBA, pixels).getSubVolume(box), box);
}

const Ogre::Pass* InterfaceDrawer::PassFor(const DrawCommand& command) const {
    const auto page = pages.find(command.texture);
    if (command.material != StandardMaterial || page == pages.end() || !page->second.material) return nullptr;
    return page->second.material->getBestTechnique()->getPass(0);
}

void InterfaceDrawer::Update() {
    layer.Clear();
    if (!interface) return;
    Textures::TakeChanges([this](int number, const Texture& texture) { CopyTexture(number, texture); });
    const Vec2 screen = interface->Screen();
    layer.SetView(Ogre::Affine3::IDENTITY,
                  Ogre::Matrix4(2 / screen.x, 0, 0, -1, 0, 2 / screen.y, 0, -1, 0, 0, -1, 0, 0, 0, 0, 1));
    std::size_t canvasCount = 0, shapeCount = 0;
    for (const Canvas* canvas : interface->Canvases()) {
        const DrawList& list = canvas->picture;
        if (list.indices.empty() || canvas->PlaceInWorld()) continue;
        if (canvasCount == buffers.size()) buffers.push_back(std::make_unique<Buffers>());
        Buffers& buffer = *buffers[canvasCount++];
        buffer.Upload(list);
        for (std::size_t i = 0; i < list.commands.size(); ++i) {
            const DrawCommand& command = list.commands[i];
            const Ogre::Pass* pass = PassFor(command);
            if (!pass) continue;
            if (i >= buffer.commands.size()) buffer.commands.resize(i + 1);
            if (!buffer.commands[i]) buffer.commands[i] = std::make_unique<Ogre::IndexData>();
            Ogre::IndexData& part = *buffer.commands[i];
            part.indexBuffer = buffer.indices;
            part.indexStart = command.firstIndex;
            part.indexCount = command.indexCount;
            if (shapeCount == shapes.size()) shapes.push_back(std::make_unique<Shape>());
            Shape& shape = *shapes[shapeCount++];
            shape.operation.vertexData = &buffer.vertices;
            shape.operation.indexData = &part;
            shape.operation.useIndexes = true;
            shape.operation.operationType = Ogre::RenderOperation::OT_TRIANGLE_LIST;
            layer.Add(pass, &shape);
        }
    }
}

}  // namespace tovrik
