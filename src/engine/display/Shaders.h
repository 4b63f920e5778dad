// Shader programs from the game's own files: one text for desktop OpenGL and for the ES of phones.
//
// Uniforms are filled by name: `world` and `bones` (three rows each) from the shape's places, `viewProjection` and
// `projection` from the layer's view, `place` with all of it in one, and every other one from ShaderValues.
#pragma once
#include <OgreMaterial.h>
#include <OgreTexture.h>
#include <string>

namespace tovrik {

// From the resources "Shaders/<vertex>.vert" and "Shaders/<fragment>.frag"; a name with a slash is a whole path.
// `defines` are names, separated by spaces, to be defined before the text. A missing or refused program is logged once
// and gives none: what it would draw isn't drawn.
struct ShaderChoice {
    std::string vertex, fragment, defines{};
};
Ogre::MaterialPtr CreateMaterial(const std::string& name, const ShaderChoice& shaders);
Ogre::Pass* PassOf(const Ogre::MaterialPtr& material);

// After each picture: once no new program has come for a while, the driver's compiler lets its memory go.
void RestCompiler();

// For the sampler of that name, if the program has it.
Ogre::TextureUnitState* SetTexture(Ogre::Pass* pass, const std::string& sampler, const Ogre::TexturePtr& texture);

}  // namespace tovrik
