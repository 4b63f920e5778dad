// The graphics card's copies of meshes, kept as long as the meshes are.
#pragma once
#include <OgreVertexIndexData.h>
#include <map>
#include <memory>
#include <vector>

#include "engine/space/Mesh.h"

namespace tovrik {

struct GraphicsMesh {
    Ogre::VertexData vertices;
    std::vector<std::unique_ptr<Ogre::IndexData>> parts;  // as the mesh's
    std::vector<Box> seen;                                // of a picture, by each of them
};

class GraphicsMeshes {
public:
    GraphicsMesh& Find(const std::shared_ptr<const Mesh>& mesh);
    void FreeUnused();

private:
    struct Copy {
        std::weak_ptr<const Mesh> source;
        std::unique_ptr<GraphicsMesh> mesh;
    };
    std::map<const Mesh*, Copy> copies;
};

}  // namespace tovrik
