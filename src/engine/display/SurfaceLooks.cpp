#include "engine/display/SurfaceLooks.h"

#include <OgreMaterialManager.h>
#include <OgrePass.h>
#include <OgreTextureManager.h>
#include <OgreTextureUnitState.h>

#include "engine/display/Shaders.h"

namespace tovrik {

static constexpr std::array<const char*, 3> Defines{" PICTURE", " PICTURE2", " PICTURE3"};
static constexpr std::array<const char*, 3> Samplers{"picture", "picture2", "picture3"};

Ogre::Pass* SurfaceLooks::Find(SurfaceLook look, const SurfacePictures& pictures) {
    for (std::size_t i = 0; i < pictures.size(); ++i)
        look.pictures[i] = pictures[i] ? pictures[i]->getHandle() : 0;  // which no texture has
    const auto [entry, isNew] = made.try_emplace(look);
    if (isNew) entry->second = Make(look, pictures);
    return PassOf(entry->second);
}

void SurfaceLooks::FreeUnused() {
    std::erase_if(made, [](const auto& entry) {
        const bool isUsable = std::ranges::all_of(entry.first.pictures, [](Ogre::ResourceHandle picture) {
            return picture == 0 || Ogre::TextureManager::getSingleton().getByHandle(picture);
        });
        if (!isUsable && entry.second) Ogre::MaterialManager::getSingleton().remove(entry.second);
        return !isUsable;
    });
}

static std::string DefinesOf(const SurfaceLook& look) {
    std::string defines;
    switch (look.use) {
        case SurfaceLook::Use::Shadow: defines = "DEPTH"; break;
        case SurfaceLook::Use::Outline: defines = "OUTLINE"; break;
        case SurfaceLook::Use::Main:
            defines = look.kind == MaterialKind::Toon    ? "TOON"
                      : look.kind == MaterialKind::Face  ? "FACE"
                      : look.kind == MaterialKind::Unlit ? "UNLIT"
                                                         : "EMISSIVE";
            break;
        case SurfaceLook::Use::Particles: break;
    }
    if (look.hasBones) defines += " BONES";
    if (look.isShadowed) defines += " SHADOWED";
    if (look.hasLamps) defines += " LAMPS";
    if (look.shines) defines += " SHINES";
    return defines;
}

Ogre::MaterialPtr SurfaceLooks::Make(const SurfaceLook& look, const SurfacePictures& pictures) const {
    std::string defines = DefinesOf(look);
    for (std::size_t i = 0; i < pictures.size(); ++i)
        if (pictures[i]) defines += Defines[i];
    static int created = 0;
    const char* shader = look.use == SurfaceLook::Use::Particles ? "Particles" : "Surface";
    const auto material = CreateMaterial(shader + std::to_string(++created), {shader, shader, defines});
    Ogre::Pass* pass = PassOf(material);
    if (!pass) return nullptr;
    for (std::size_t i = 0; i < pictures.size(); ++i)
        if (pictures[i]) SetTexture(pass, Samplers[i], pictures[i]);
    if (look.isShadowed)
        if (Ogre::TextureUnitState* unit = SetTexture(pass, "shadowMap", shadowMap)) {
            unit->setTextureCompareEnabled(true);
            unit->setTextureCompareFunction(Ogre::CMPF_LESS_EQUAL);
        }
    if (look.isTransparent) {
        pass->setSceneBlending(Ogre::SBF_ONE, Ogre::SBF_ONE_MINUS_SOURCE_ALPHA);
        pass->setDepthWriteEnabled(false);
    }
    const bool showsInside = look.use == SurfaceLook::Use::Outline;
    if (look.seesBothSides || look.use == SurfaceLook::Use::Shadow)
        pass->setCullingMode(Ogre::CULL_NONE);
    else
        pass->setCullingMode(showsInside ? Ogre::CULL_ANTICLOCKWISE : Ogre::CULL_CLOCKWISE);
    return material;
}

}  // namespace tovrik
