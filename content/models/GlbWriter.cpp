/*
 * Turns meshes, a skeleton, baked clips and the expression picture into one binary glTF file. A
 * Document collects two things side by side, the JSON description and a single block of bytes, and
 * the Add functions append to both and refer to earlier entries by their index. The order matters:
 * the skeleton goes first, because bone numbers double as node numbers and the meshes use skin 0.
 * Save closes the document by adding the scene and writing both parts as chunks.
 */
#include "GlbWriter.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>
#include <stdexcept>

namespace tovrik {

using nlohmann::json;

namespace {
// The values are fixed by glTF and go into the file as they are, so they cannot be renumbered.
enum ComponentType : uint16_t { UnsignedByte = 5121, UnsignedShort = 5123, Float = 5126 };
enum Target : uint16_t { None = 0, Vertices = 34962, Indices = 34963 };

// Entries are linked by their position in the JSON lists, so nothing may be removed or reordered
// once added.
class Document {
public:
    json root = {{"asset", {{"version", "2.0"}, {"generator", "TOVRIK make-model"}}}};
    json rootNodes = json::array();

    // Copies the bytes to the end of the block and returns the index of the view. The block is
    // first padded to a multiple of four, from 10 to 12 bytes for example, because glTF wants the
    // data aligned to its component size. The offset has to be read after this padding.
    int AddView(const void* data, size_t size, Target target = None) {
        binary.resize((binary.size() + 3) / 4 * 4);
        json view = {{"buffer", 0}, {"byteOffset", binary.size()}, {"byteLength", size}};
        // Left out for data that is neither vertices nor indices, such as images, times and
        // matrices.
        if (target) view["target"] = target;
        const auto* bytes = static_cast<const uint8_t*>(data);
        binary.insert(binary.end(), bytes, bytes + size);
        return Append("bufferViews", view);
    }

    // bounds are wanted by the format for positions and for the times of clips.
    template <class T>
    int AddAccessor(const std::vector<T>& values, const char* type, ComponentType component, Target target = None,
                    bool bounds = false) {
        // T must be tightly packed and match type and component, since the bytes are copied as
        // they lie in memory.
        json accessor = {{"bufferView", AddView(values.data(), values.size() * sizeof(T), target)},
                         {"componentType", component},
                         {"count", values.size()},
                         {"type", type}};
        if (bounds) {
            // Reads each value as a row of floats, three for a position and one for a time, so
            // bounds suit float types only. The starting limits assume numbers within a billion of
            // zero.
            constexpr size_t floatSize = 4, width = sizeof(T) / floatSize;
            std::vector<float> low(width, 1e9f), high(width, -1e9f);
            for (const T& value : values)
                for (size_t i = 0; i < width; ++i) {
                    float number;
                    std::memcpy(&number, reinterpret_cast<const char*>(&value) + i * floatSize, floatSize);
                    low[i] = std::min(low[i], number);
                    high[i] = std::max(high[i], number);
                }
            accessor["min"] = low;
            accessor["max"] = high;
        }
        return Append("accessors", accessor);
    }

    int Append(const char* list, json entry) {
        // The first entry creates the list, as push_back turns a null value into an array.
        root[list].push_back(std::move(entry));
        return int(root[list].size()) - 1;
    }

    // To be called once, at the end, since it appends a scene and fixes the length of the block.
    void Save(const std::string& path, const std::string& name) {
        Append("scenes", {{"name", name}, {"nodes", rootNodes}});
        root["scene"] = 0;
        binary.resize((binary.size() + 3) / 4 * 4);
        // The explicit array keeps the library from reading the nested braces as an object, where
        // glTF wants a list.
        root["buffers"] = json::array({{{"byteLength", binary.size()}}});
        std::string text = root.dump();
        // The chunks must have lengths divisible by four. JSON is padded with spaces, which a
        // parser skips, and the binary with zeros.
        text.resize((text.size() + 3) / 4 * 4, ' ');
        // The file header takes 12 bytes and each chunk header 8. With 104 bytes of text and 200
        // of data this gives 332.
        const uint32_t total = uint32_t(12 + 8 + text.size() + 8 + binary.size());
        const uint32_t header[5] = {0x46546c67, 2, total, uint32_t(text.size()), 0x4e4f534a};
        const uint32_t second[2] = {uint32_t(binary.size()), 0x004e4942};
        // The numbers go out in the machine's own byte order, and glTF wants little-endian.
        std::ofstream file(path, std::ios::binary);
        file.write(reinterpret_cast<const char*>(header), sizeof header);
        file.write(text.data(), std::streamsize(text.size()));
        file.write(reinterpret_cast<const char*>(second), sizeof second);
        file.write(reinterpret_cast<const char*>(binary.data()), std::streamsize(binary.size()));
        // A failed open or write leaves the stream marked as failed, so this one test also covers
        // the calls before it.
        if (!file) throw std::runtime_error("Cannot write " + path);
    }

private:
    std::vector<uint8_t> binary;
};

// Pulls one attribute out of the vertices into its own array. The order is kept, so an index means
// the same vertex in each accessor.
template <class T, class Read> std::vector<T> Collect(const SkinnedMesh& mesh, Read read) {
    std::vector<T> values;
    values.reserve(mesh.vertices.size());
    for (const SkinnedVertex& vertex : mesh.vertices) values.push_back(read(vertex));
    return values;
}

// Writes one primitive and returns the mesh's index. A textured mesh gets texture coordinates, any
// other gets vertex colours instead.
int AddMesh(Document& document, const char* name, const SkinnedMesh& mesh, int material, bool textured) {
    json attributes;
    attributes["POSITION"] = document.AddAccessor(Collect<glm::vec3>(mesh, [](auto& v) { return v.position; }), "VEC3",
                                                  Float, Vertices, true);
    attributes["NORMAL"] =
        document.AddAccessor(Collect<glm::vec3>(mesh, [](auto& v) { return v.normal; }), "VEC3", Float, Vertices);
    if (textured)
        attributes["TEXCOORD_0"] =
            document.AddAccessor(Collect<glm::vec2>(mesh, [](auto& v) { return v.texture; }), "VEC2", Float, Vertices);
    else
        attributes["COLOR_0"] =
            document.AddAccessor(Collect<glm::vec3>(mesh, [](auto& v) { return v.colour; }), "VEC3", Float, Vertices);
    // These are positions in the skin's joint list. AddSkeleton fills that list with 0, 1, 2 and
    // so on, so the bone numbers can be used unchanged.
    attributes["JOINTS_0"] = document.AddAccessor(
        Collect<std::array<uint8_t, 4>>(mesh, [](auto& v) { return v.bones; }), "VEC4", UnsignedByte, Vertices);
    attributes["WEIGHTS_0"] = document.AddAccessor(
        Collect<std::array<float, 4>>(mesh, [](auto& v) { return v.weights; }), "VEC4", Float, Vertices);
    std::vector<uint16_t> indices;
    // The indices must fit in 16 bits, as the cast would turn 65536 into 0.
    for (const Triangle& triangle : mesh.triangles)
        for (uint32_t index : triangle) indices.push_back(uint16_t(index));
    const json primitive = {{"attributes", attributes},
                            {"indices", document.AddAccessor(indices, "SCALAR", UnsignedShort, Indices)},
                            {"material", material}};
    return document.Append("meshes", {{"name", name}, {"primitives", json::array({primitive})}});
}

// Adds one animation whose channels share a single list of times. The frames are evenly spaced, so
// frame i stands at i / FramesPerSecond.
void AddClip(Document& document, const BakedClip& clip) {
    std::vector<float> times;
    times.reserve(clip.frames.size());
    for (size_t i = 0; i < clip.frames.size(); ++i) times.push_back(float(i) / FramesPerSecond);
    const int input = document.AddAccessor(times, "SCALAR", Float, None, true);
    json animation = {{"name", clip.name}, {"channels", json::array()}, {"samplers", json::array()}};
    // glTF has no looping flag of its own; extras is its place for such data.
    animation["extras"] = {{"loops", clip.loops}};

    // The sampler's index is its list's size before the new one is added, so the channel has to be
    // pushed first.
    auto addChannel = [&](int bone, const char* path, const char* type, const auto& values) {
        animation["channels"].push_back(
            {{"sampler", animation["samplers"].size()}, {"target", {{"node", bone}, {"path", path}}}});
        animation["samplers"].push_back(
            {{"input", input}, {"output", document.AddAccessor(values, type, Float)}, {"interpolation", "LINEAR"}});
    };
    for (int bone = 0; bone < BoneCount; ++bone) {
        std::vector<glm::vec3> translations, scales;
        std::vector<glm::vec4> rotations;
        for (const BonePose& frame : clip.frames) {
            const BoneTransform& transform = frame[bone];
            // glTF wants x, y, z, w, so the parts are named one by one rather than copied from
            // memory.
            glm::vec4 rotation{transform.rotation.x, transform.rotation.y, transform.rotation.z, transform.rotation.w};
            // q and -q are the same rotation, but blending between opposite signs would take the
            // long way round. The comparison is with the stored, possibly flipped frame, so a
            // change of sign carries on through the clip.
            if (!rotations.empty() && glm::dot(rotations.back(), rotation) < 0) rotation = -rotation;
            translations.push_back(transform.translation);
            rotations.push_back(rotation);
            scales.push_back(transform.scale);
        }
        // Every clip sets the same channels, otherwise a blend would leave remains of the clip before.
        addChannel(bone, "rotation", "VEC4", rotations);
        // Movement of other bones is not written; they keep the translation of their node. The
        // same goes for scale except on the root and the head.
        if (bone == int(Bone::Root) || bone == int(Bone::Hips)) addChannel(bone, "translation", "VEC3", translations);
        if (bone == int(Bone::Root) || bone == int(Bone::Head)) addChannel(bone, "scale", "VEC3", scales);
    }
    document.Append("animations", animation);
}

// The bones are the first nodes, so a bone's number is also its node's number.
void AddSkeleton(Document& document, const Skeleton& skeleton, int boneCount) {
    std::vector<glm::mat4> inverseBinds;
    json joints = json::array();
    for (int i = 0; i < boneCount; ++i) {
        const glm::vec3 local = skeleton.LocalPosition(Bone(i));
        json node = {{"name", GetBoneInfo(Bone(i)).name}, {"translation", {local.x, local.y, local.z}}};
        // The list of children appears only when there is a child, because glTF allows no empty
        // lists. With a single bone there is none.
        for (int child = 0; child < boneCount; ++child)
            if (GetBoneInfo(Bone(child)).parent == Bone(i)) node["children"].push_back(child);
        document.Append("nodes", node);
        joints.push_back(i);
        glm::mat4 inverse{1};
        // The nodes have no rotation or scale at rest, so undoing the bind pose is just a shift.
        // For a bone at height 1 a vertex at 1.2 comes to 0.2, relative to the bone.
        inverse[3] = glm::vec4(-skeleton[Bone(i)], 1);
        inverseBinds.push_back(inverse);
    }
    // Bone 0 must be the root of the others, as it is the only bone listed in the scene.
    document.rootNodes.push_back(0);
    document.Append("skins", {{"joints", joints},
                              {"skeleton", 0},
                              {"inverseBindMatrices", document.AddAccessor(inverseBinds, "MAT4", Float)}});
}

void AddSkinnedNode(Document& document, const char* name, int mesh) {
    document.rootNodes.push_back(document.Append("nodes", {{"name", name}, {"mesh", mesh}, {"skin", 0}}));
}

void AddBody(Document& document, const SkinnedMesh& body) {
    // metallicFactor is written out because glTF takes 1 when it is missing. The colour comes from
    // the vertices.
    const int material = document.Append(
        "materials", {{"name", "Body"}, {"pbrMetallicRoughness", {{"metallicFactor", 0}, {"roughnessFactor", 1}}}});
    AddSkinnedNode(document, "Body", AddMesh(document, "Body", body, material, false));
}

std::vector<uint8_t> EncodePng(const Picture& picture) {
    std::vector<uint8_t> bytes;
    // stb hands over the data through a plain function pointer, so the lambda captures nothing and
    // gets the vector as target.
    auto append = [](void* target, void* data, int size) {
        auto* begin = static_cast<uint8_t*>(data);
        static_cast<std::vector<uint8_t>*>(target)->insert(static_cast<std::vector<uint8_t>*>(target)->end(), begin,
                                                           begin + size);
    };
    stbi_write_png_to_func(append, &bytes, picture.width, picture.height, 4, picture.pixels.data(), picture.width * 4);
    return bytes;
}
}  // namespace

void SavePng(const Picture& picture, const std::string& path) {
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    const std::vector<uint8_t> png = EncodePng(picture);
    std::ofstream file(path, std::ios::binary);
    if (!file.write(reinterpret_cast<const char*>(png.data()), std::streamsize(png.size())))
        throw std::runtime_error("Cannot write " + path);
}

void WriteCharacter(const std::string& path, const std::string& name, const Skeleton& skeleton, const SkinnedMesh& body,
                    const SkinnedMesh& face, const Picture& expressions, const std::vector<BakedClip>& clips) {
    Document document;
    AddSkeleton(document, skeleton, BoneCount);
    const std::vector<uint8_t> png = EncodePng(expressions);
    // The only image and the only texture, which is why both are referred to as 0 below.
    document.Append(
        "images",
        {{"name", "Expressions"}, {"mimeType", "image/png"}, {"bufferView", document.AddView(png.data(), png.size())}});
    document.Append("textures", {{"source", 0}});
    AddBody(document, body);
    // Without BLEND the alpha of the picture would be ignored and the face would be an opaque
    // patch.
    const int material = document.Append(
        "materials", {{"name", "Face"},
                      {"alphaMode", "BLEND"},
                      {"pbrMetallicRoughness",
                       {{"metallicFactor", 0}, {"roughnessFactor", 1}, {"baseColorTexture", {{"index", 0}}}}}});
    AddSkinnedNode(document, "Face", AddMesh(document, "Face", face, material, true));
    for (const BakedClip& clip : clips) AddClip(document, clip);
    document.Save(path, name);
}

void WriteProp(const std::string& path, const std::string& name, const SkinnedMesh& body) {
    Document document;
    // One bone is enough, but each vertex must then refer to bone 0.
    AddSkeleton(document, Skeleton{}, 1);
    AddBody(document, body);
    document.Save(path, name);
}

}  // namespace tovrik
