// The few render states and shader variants that all materials of the world come down to.
#pragma once
#include <OgreMaterial.h>
#include <OgreTexture.h>
#include <array>
#include <map>

#include "engine/space/Material.h"

namespace tovrik {

class GraphicsTextures;

struct SurfaceLook {
    enum class Use : std::uint8_t { Main, Outline, Shadow };
    MaterialKind kind = MaterialKind::Toon;
    Use use = Use::Main;
    bool hasBones = false, isTransparent = false, seesBothSides = false, isShadowed = false, hasLamps = false;
    std::array<Ogre::ResourceHandle, 3> pictures{};  // 0: none
    auto operator<=>(const SurfaceLook&) const = default;
};

class SurfaceLooks {
public:
    SurfaceLooks(GraphicsTextures& t, const Ogre::TexturePtr& map) : textures(t), shadowMap(map) {}
    // None when its shader can't be used. `values` hold the pictures.
    Ogre::Pass* Find(SurfaceLook look, const MaterialLevels& values);
    void FreeUnused();  // those whose pictures are gone

private:
    Ogre::MaterialPtr Make(const SurfaceLook& look, const std::array<Ogre::TexturePtr, 3>& pictures) const;
    GraphicsTextures& textures;
    Ogre::TexturePtr shadowMap;
    std::map<SurfaceLook, Ogre::MaterialPtr> made;
};

}  // namespace tovrik
