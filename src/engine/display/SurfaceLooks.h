// The few render states and shader variants that all materials and particles of the world come down to.
#pragma once
#include <OgreMaterial.h>
#include <OgreTexture.h>
#include <array>
#include <map>

#include "engine/space/Material.h"

namespace tovrik {

struct SurfaceLook {
    enum class Use : std::uint8_t { Main, Outline, Shadow, Particles };
    MaterialKind kind = MaterialKind::Toon;
    Use use = Use::Main;
    bool hasBones = false, isTransparent = false, seesBothSides = false, isShadowed = false, hasLamps = false;
    bool shines = false;                             // of particles
    std::array<Ogre::ResourceHandle, 3> pictures{};  // for SurfaceLooks to fill in
    auto operator<=>(const SurfaceLook&) const = default;
};
using SurfacePictures = std::array<Ogre::TexturePtr, 3>;  // upon each other; none where there is none

class SurfaceLooks {
public:
    explicit SurfaceLooks(const Ogre::TexturePtr& map) : shadowMap(map) {}
    Ogre::Pass* Find(SurfaceLook look, const SurfacePictures& pictures = {});  // none when its shader can't be used
    void FreeUnused();                                                         // those whose pictures are gone

private:
    Ogre::MaterialPtr Make(const SurfaceLook& look, const SurfacePictures& pictures) const;
    Ogre::TexturePtr shadowMap;
    std::map<SurfaceLook, Ogre::MaterialPtr> made;
};

}  // namespace tovrik
