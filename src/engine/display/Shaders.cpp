#include "engine/display/Shaders.h"

#include <OgreHighLevelGpuProgram.h>
#include <OgreHighLevelGpuProgramManager.h>
#include <OgreMaterialManager.h>
#include <OgrePass.h>
#include <OgreRenderSystem.h>
#include <OgreRoot.h>
#include <OgreTechnique.h>
#include <OgreTextureUnitState.h>
#include <SDL2/SDL_video.h>
#include <set>
#include <sstream>

#include "engine/base/Log.h"
#include "engine/base/Resources.h"
#include "engine/display/ShaderValues.h"

namespace tovrik {

using Parameters = Ogre::GpuProgramParameters;

static constexpr const char* Group = "General";
static constexpr const char* DesktopStart = "#version 150\n";
static constexpr const char* PhoneStart =
    "#version 300 es\nprecision highp float;\nprecision highp int;\nprecision highp sampler2DShadow;\n";

static int picturesSinceProgram = 0;

// Gives the program's name, or nothing.
static std::string FindProgram(const std::string& shader, const char* ending, const std::string& defines) {
    auto& programs = Ogre::HighLevelGpuProgramManager::getSingleton();
    const std::string path = shader.find('/') == std::string::npos ? "Shaders/" + shader : shader;
    std::string name = path + ending + " " + defines;
    if (programs.getByName(name, Group)) return name;
    static std::set<std::string> missing;
    if (missing.contains(name)) return {};
    const auto text = Resources::Bytes(path, {ending});
    if (!text) {
        missing.insert(name);
        return {};
    }
    const bool isForPhones = Ogre::Root::getSingleton().getRenderSystem()->getName().find("ES") != std::string::npos;
    std::string source = isForPhones ? PhoneStart : DesktopStart;
    std::istringstream words(defines);
    for (std::string word; words >> word;) source += "#define " + word + "\n";
    source.append(text->begin(), text->end());
    const auto type = std::string_view(ending) == ".vert" ? Ogre::GPT_VERTEX_PROGRAM : Ogre::GPT_FRAGMENT_PROGRAM;
    picturesSinceProgram = 0;
    programs.createProgram(name, Group, isForPhones ? "glsles" : "glsl", type)->setSource(source);
    return name;
}

static void BindUniforms(const Ogre::GpuProgramParametersSharedPtr& parameters) {
    for (const auto& [name, uniform] : parameters->getConstantDefinitions().map) {
        if (uniform.isSampler() || name.find('[') != std::string::npos) continue;
        if (name == "world")
            parameters->setNamedAutoConstant(name, Parameters::ACT_WORLD_MATRIX);
        else if (name == "bones")
            parameters->setNamedAutoConstant(name, Parameters::ACT_WORLD_MATRIX_ARRAY_3x4);
        else if (name == "viewProjection")
            parameters->setNamedAutoConstant(name, Parameters::ACT_VIEWPROJ_MATRIX);
        else if (name == "projection")
            parameters->setNamedAutoConstant(name, Parameters::ACT_PROJECTION_MATRIX);
        else if (name == "place")
            parameters->setNamedAutoConstant(name, Parameters::ACT_WORLDVIEWPROJ_MATRIX);
        else
            parameters->setNamedAutoConstant(name, Parameters::ACT_CUSTOM, ShaderValues::NumberOf(name));
    }
}

Ogre::MaterialPtr CreateMaterial(const std::string& name, const ShaderChoice& shaders) {
    const std::string vertex = FindProgram(shaders.vertex, ".vert", shaders.defines);
    const std::string fragment = FindProgram(shaders.fragment, ".frag", shaders.defines);
    if (vertex.empty() || fragment.empty()) return nullptr;
    auto& materials = Ogre::MaterialManager::getSingleton();
    const auto material = materials.create(name, Group);
    Ogre::Pass* pass = material->getTechnique(0)->getPass(0);
    pass->setVertexProgram(vertex);
    pass->setFragmentProgram(fragment);
    BindUniforms(pass->getVertexProgramParameters());
    BindUniforms(pass->getFragmentProgramParameters());
    material->load();
    if (material->getBestTechnique()) return material;
    Log::Error("[Display] Shader refused: " + vertex + "and " + fragment +
               material->getUnsupportedTechniquesExplanation());
    materials.remove(material);
    return nullptr;
}

void RestCompiler() {
    constexpr int enough = 120;
    if (++picturesSinceProgram != enough) return;
    if (void* release = SDL_GL_GetProcAddress("glReleaseShaderCompiler")) reinterpret_cast<void (*)()>(release)();
}

Ogre::Pass* PassOf(const Ogre::MaterialPtr& material) {
    return material ? material->getTechnique(0)->getPass(0) : nullptr;
}

Ogre::TextureUnitState* SetTexture(Ogre::Pass* pass, const std::string& sampler, const Ogre::TexturePtr& texture) {
    const auto parameters = pass->getFragmentProgramParameters();
    if (!parameters->_findNamedConstantDefinition(sampler, false)) return nullptr;
    Ogre::TextureUnitState* unit = pass->createTextureUnitState();
    unit->setTexture(texture);
    unit->setTextureAddressingMode(Ogre::TextureUnitState::TAM_CLAMP);
    unit->setTextureFiltering(texture->getNumMipmaps() > 0 ? Ogre::TFO_TRILINEAR : Ogre::TFO_BILINEAR);
    parameters->setNamedConstant(sampler, int(pass->getNumTextureUnitStates()) - 1);
    return unit;
}

}  // namespace tovrik
