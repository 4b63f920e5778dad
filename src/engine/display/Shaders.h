// Shader programs from the game's own files: one text for desktop OpenGL and for the ES of phones.
#pragma once
#include <OgreMaterial.h>
#include <string>

namespace tovrik {

// "Interface" and "Picture" are Shaders/Interface.vert and Shaders/Picture.frag. `defines` are names to be defined
// before the text. A missing or broken program is logged once and gives none: what it would draw isn't drawn.
Ogre::MaterialPtr CreateMaterial(const std::string& name, const std::string& vertex, const std::string& fragment,
                                 const std::string& defines = "");

// False, once and logged, when the graphics driver refuses it.
bool IsUsable(const Ogre::MaterialPtr& material);

}  // namespace tovrik
