#include "engine/display/Shaders.h"

#include <OgreHighLevelGpuProgram.h>
#include <OgreHighLevelGpuProgramManager.h>
#include <OgreMaterialManager.h>
#include <OgrePass.h>
#include <OgreRenderSystem.h>
#include <OgreRoot.h>
#include <OgreTechnique.h>
#include <fstream>
#include <sstream>

#include "engine/base/Log.h"

namespace tovrik {

static constexpr const char* Group = "General";
static constexpr const char* DesktopStart = "#version 150\n";
static constexpr const char* PhoneStart =
    "#version 300 es\nprecision highp float;\nprecision highp int;\nprecision highp sampler2DShadow;\n";

static std::string ReadShader(const std::string& file) {
    std::ifstream in("assets/Shaders/" + file);
    std::stringstream text;
    text << in.rdbuf();
    return text.str();
}

// Gives the program's name, or nothing.
static std::string FindProgram(const std::string& file, Ogre::GpuProgramType type, const std::string& defines) {
    auto& programs = Ogre::HighLevelGpuProgramManager::getSingleton();
    const std::string name = file + " " + defines;
    if (programs.getByName(name, Group)) return name;
    const std::string text = ReadShader(file);
    if (text.empty()) {
        Log::Error("[Display] Shader missing: " + file);
        return {};
    }
    const bool isForPhones = Ogre::Root::getSingleton().getRenderSystem()->getName().find("ES") != std::string::npos;
    std::string start = isForPhones ? PhoneStart : DesktopStart;
    std::istringstream words(defines);
    for (std::string word; words >> word;) start += "#define " + word + "\n";
    auto program = programs.createProgram(name, Group, isForPhones ? "glsles" : "glsl", type);
    program->setSource(start + text);
    return name;
}

Ogre::MaterialPtr CreateMaterial(const std::string& name, const std::string& vertex, const std::string& fragment,
                                 const std::string& defines) {
    const std::string vertexProgram = FindProgram(vertex + ".vert", Ogre::GPT_VERTEX_PROGRAM, defines);
    const std::string fragmentProgram = FindProgram(fragment + ".frag", Ogre::GPT_FRAGMENT_PROGRAM, defines);
    if (vertexProgram.empty() || fragmentProgram.empty()) return nullptr;
    auto material = Ogre::MaterialManager::getSingleton().create(name, Group);
    Ogre::Pass* pass = material->getTechnique(0)->getPass(0);
    pass->setVertexProgram(vertexProgram);
    pass->setFragmentProgram(fragmentProgram);
    return material;
}

bool IsUsable(const Ogre::MaterialPtr& material) {
    if (!material) return false;
    material->load();
    if (material->getBestTechnique()) return true;
    Log::Error("[Display] Shader refused for " + material->getName() + ": " +
               material->getUnsupportedTechniquesExplanation());
    return false;
}

}  // namespace tovrik
