#include "engine/display/InterfaceDrawer.h"

#include <OgreHardwareBufferManager.h>
#include <OgreHardwarePixelBuffer.h>
#include <OgrePass.h>
#include <OgreTechnique.h>
#include <OgreTextureManager.h>
#include <OgreTextureUnitState.h>

#include "engine/display/Shaders.h"
#include "engine/interface/Fonts.h"
#include "engine/interface/Interface.h"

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
    constexpr auto side = Ogre::uint32(Fonts::atlasSide);
    letters = Ogre::TextureManager::getSingleton().createManual("Letters", "General", Ogre::TEX_TYPE_2D, side, side, 0,
                                                                Ogre::PF_R8, Ogre::TU_DYNAMIC_WRITE_ONLY);
    auto prepare = [](Ogre::MaterialPtr material) -> Ogre::MaterialPtr {
        if (!material) return nullptr;
        Ogre::Pass* pass = material->getTechnique(0)->getPass(0);
        pass->setSeparateSceneBlending(Ogre::SBF_SOURCE_ALPHA, Ogre::SBF_ONE_MINUS_SOURCE_ALPHA, Ogre::SBF_ONE,
                                       Ogre::SBF_ONE_MINUS_SOURCE_ALPHA);
        pass->setDepthCheckEnabled(false);
        pass->setDepthWriteEnabled(false);
        pass->setCullingMode(Ogre::CULL_NONE);
        pass->getVertexProgramParameters()->setNamedAutoConstant("place",
                                                                 Ogre::GpuProgramParameters::ACT_WORLDVIEWPROJ_MATRIX);
        return material;
    };
    plain = prepare(CreateMaterial("Interface.Plain", "Interface", "Plain"));
    text = prepare(CreateMaterial("Interface.Text", "Interface", "Text"));
    if (text) {
        Ogre::TextureUnitState* unit = text->getTechnique(0)->getPass(0)->createTextureUnitState();
        unit->setTexture(letters);
        unit->setTextureAddressingMode(Ogre::TextureUnitState::TAM_CLAMP);
        unit->setTextureFiltering(Ogre::TFO_BILINEAR);
    }
    if (!IsUsable(plain)) plain = nullptr;
    if (!IsUsable(text)) text = nullptr;
}

InterfaceDrawer::~InterfaceDrawer() = default;

void InterfaceDrawer::UpdateLetters() {
    for (const Fonts::Cell& cell : Fonts::Shared().fresh) {
        std::vector<std::uint8_t> pixels = Fonts::Shared().Draw(cell);
        const auto width = Ogre::uint32(cell.width), height = Ogre::uint32(cell.height);
        const auto x = Ogre::uint32(cell.x), y = Ogre::uint32(cell.y);
        letters->getBuffer()->blitFromMemory(Ogre::PixelBox(width, height, 1, Ogre::PF_R8, pixels.data()),
                                             Ogre::Box(x, y, x + width, y + height));
    }
    Fonts::Shared().fresh.clear();
}

const Ogre::Pass* InterfaceDrawer::PassFor(int material) const {
    const Ogre::MaterialPtr& found = material == TextMaterial ? text : plain;
    return found ? found->getBestTechnique()->getPass(0) : nullptr;
}

void InterfaceDrawer::Update() {
    layer.Clear();
    if (!interface) return;
    UpdateLetters();
    const Vec2 screen = interface->Screen();
    layer.SetView(Ogre::Affine3::IDENTITY,
                  Ogre::Matrix4(2 / screen.x, 0, 0, -1, 0, 2 / screen.y, 0, -1, 0, 0, -1, 0, 0, 0, 0, 1));
    std::size_t canvasCount = 0, shapeCount = 0;
    for (const Canvas* canvas : interface->Canvases()) {
        const DrawList& list = canvas->picture;
        if (list.indices.empty()) continue;
        if (canvasCount == buffers.size()) buffers.push_back(std::make_unique<Buffers>());
        Buffers& buffer = *buffers[canvasCount++];
        buffer.Upload(list);
        for (std::size_t i = 0; i < list.commands.size(); ++i) {
            const DrawCommand& command = list.commands[i];
            const Ogre::Pass* pass = PassFor(command.material);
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
