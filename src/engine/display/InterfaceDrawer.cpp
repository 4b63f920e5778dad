#include "engine/display/InterfaceDrawer.h"

#include <OgreHardwareBufferManager.h>
#include <OgreMaterialManager.h>
#include <OgrePass.h>

#include "engine/display/GraphicsTextures.h"
#include "engine/display/Shaders.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Textures.h"
#include "engine/scene/World.h"

namespace tovrik {

// The triangles of one canvas on the graphics card. Grows, and never shrinks.
struct InterfaceDrawer::Buffers {
    explicit Buffers(const Canvas* c) : canvas(c) {
        Ogre::VertexDeclaration* layout = vertices.vertexDeclaration;
        layout->addElement(0, offsetof(Vertex, position), Ogre::VET_FLOAT2, Ogre::VES_POSITION);
        layout->addElement(0, offsetof(Vertex, uv), Ogre::VET_FLOAT2, Ogre::VES_TEXTURE_COORDINATES);
        layout->addElement(0, offsetof(Vertex, colour), Ogre::VET_UBYTE4_NORM, Ogre::VES_DIFFUSE);
        layout->addElement(0, offsetof(Vertex, shape), Ogre::VET_UBYTE4_NORM, Ogre::VES_SPECULAR);
    }

    void Upload(const DrawList& list) {
        if (version == list.version || list.indices.empty()) return;
        version = list.version;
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

    struct Part {
        Shape shape;
        Ogre::IndexData indices;
    };
    Part& PartFor(std::size_t command) {
        while (parts.size() <= command) parts.push_back(std::make_unique<Part>());
        return *parts[command];
    }

    Ref<const Canvas> canvas;
    std::optional<std::uint32_t> version;
    Ogre::VertexData vertices;
    std::size_t vertexRoom = 0, indexRoom = 0;
    Ogre::HardwareIndexBufferSharedPtr indices;
    std::vector<std::unique_ptr<Part>> parts;  // one a command
};

InterfaceDrawer::InterfaceDrawer(const GraphicsTextures& t) : textures(t) {}
InterfaceDrawer::~InterfaceDrawer() = default;

void InterfaceDrawer::Update() {
    layer.Clear();
    std::erase_if(buffers, [](const auto& entry) { return !entry.second->canvas; });
    std::erase_if(looks, [this](auto& entry) {
        if (textures.Find(std::get<1>(entry.first))) return false;
        if (entry.second.material) Ogre::MaterialManager::getSingleton().remove(entry.second.material);
        return true;
    });
    if (!interface) return;
    const Vec2 screen = interface->Screen();
    layer.SetView(Ogre::Affine3::IDENTITY,
                  Ogre::Matrix4(2 / screen.x, 0, 0, -1, 0, 2 / screen.y, 0, -1, 0, 0, -1, 0, 0, 0, 0, 1));
    layer.values.Set("ScreenSize", screen.x, screen.y);
    layer.values.Set("time", world ? float(std::fmod(world->realTime, 3600)) : 0);
    for (const Canvas* canvas : interface->Canvases()) {
        auto& buffer = buffers[canvas];
        if (!buffer) buffer = std::make_unique<Buffers>(canvas);
        buffer->Upload(canvas->picture);
        if (!canvas->PlaceInWorld()) Add(layer, *canvas, nullptr);
    }
}

void InterfaceDrawer::AddTo(Layer& world, const Canvas& canvas, const Ogre::Matrix4& place) {
    if (buffers.contains(&canvas)) Add(world, canvas, &place);
}

void InterfaceDrawer::Add(Layer& to, const Canvas& canvas, const Ogre::Matrix4* placeInWorld) {
    static const std::uint32_t pageStretch = ShaderValues::NumberOf("PageStretch");
    const DrawList& list = canvas.picture;
    Buffers& buffer = *buffers.at(&canvas);
    for (std::size_t i = 0; i < list.commands.size(); ++i) {
        const DrawCommand& command = list.commands[i];
        const Ogre::Pass* pass = PassFor(command, placeInWorld != nullptr);
        if (!pass) continue;
        Buffers::Part& part = buffer.PartFor(i);
        part.indices.indexBuffer = buffer.indices;
        part.indices.indexStart = command.firstIndex;
        part.indices.indexCount = command.indexCount;
        part.shape.ShowTriangles(&buffer.vertices, &part.indices);
        if (placeInWorld) part.shape.places[0] = *placeInWorld;
        const float stretch = textures.StretchOf(command.texture);
        part.shape.values.Clear();
        part.shape.values.Set(pageStretch, std::array{command.material == StandardMaterial ? stretch : 1});
        for (std::uint32_t v = command.firstValue; v < command.firstValue + command.valueCount; ++v) {
            auto [name, value] = list.values[v];
            if (name == "pictureBox") value[1] *= stretch, value[3] *= stretch;
            part.shape.values.Set(name, value);
        }
        to.Add(pass, &part.shape);
    }
}

const Ogre::Pass* InterfaceDrawer::PassFor(const DrawCommand& command, bool isInWorld) {
    const Ogre::TexturePtr texture = textures.Find(command.texture);
    if (!texture) return nullptr;
    Look& look = looks[{command.material, command.texture, isInWorld}];
    if (look.texture == texture && look.sceneCopy == textures.sceneCopy && look.blurredScene == textures.blurredScene)
        return PassOf(look.material);
    if (look.material) Ogre::MaterialManager::getSingleton().remove(look.material);

    static int created = 0;
    const std::string& own = Materials::Name(command.material);
    look = {texture, textures.sceneCopy, textures.blurredScene,
            CreateMaterial("Interface" + std::to_string(++created), {"Interface", own.empty() ? "Interface" : own})};
    Ogre::Pass* pass = PassOf(look.material);
    if (!pass) return nullptr;
    Ogre::TextureUnitState* page = SetTexture(pass, "page", texture);
    const Texture* source = Textures::Find(command.texture);
    if (page && source && source->isSharp) page->setTextureFiltering(Ogre::TFO_NONE);
    SetTexture(pass, "sceneCopy", textures.sceneCopy ? textures.sceneCopy : texture);
    SetTexture(pass, "blurredScene", textures.blurredScene ? textures.blurredScene : texture);
    pass->setSceneBlending(Ogre::SBF_ONE, Ogre::SBF_ONE_MINUS_SOURCE_ALPHA);
    pass->setDepthCheckEnabled(isInWorld);
    pass->setDepthWriteEnabled(false);
    pass->setCullingMode(Ogre::CULL_NONE);
    return pass;
}

}  // namespace tovrik
