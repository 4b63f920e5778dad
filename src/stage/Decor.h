// Pieces that stages are built of: rounded, outlined, a little alive. The game's stage and the pictures of other
// screens share them.
#pragma once
#include <functional>
#include <memory>

#include "engine/interface/Geometry.h"
#include "engine/scene/Geometry3D.h"
#include "engine/space/Material.h"

namespace tovrik {

class MeshRenderer;
class Node;
struct Mesh;

namespace Decor {

Colour Mix(Colour a, Colour b, float t);
float Smooth(float from, float to, float x);  // 0 before, 1 behind, and soft between

// A square picture; the place is told from its middle, from -1 to 1.
std::shared_ptr<const Pixels> Paint(int side, const std::function<Colour(Vec2 from)>& colourAt);
// One whose colours depend on the distance from its middle alone, 1 being where its sides are nearest. Much quicker.
std::shared_ptr<const Pixels> PaintRound(int side, const std::function<Colour(float far)>& colourAt);

std::shared_ptr<const Mesh> RoundedBox(Vec3 size, float radius);
// A cloth that hangs in folds, seen from the front: its upper edge is at 0.
std::shared_ptr<const Mesh> Curtain(float width, float height, int folds, float depth);

Material Painted(MaterialKind kind, Colour colour, bool hasOutline = true);
MeshRenderer* AddThing(Node* parent, std::shared_ptr<const Mesh> mesh, Vec3 at, Vec3 scale, Material material);

void AddLoudspeaker(Node* parent, Vec3 at, float turn, Colour colour, float size = 1);

struct PodiumLook {
    Vec2 size{6.9f, 3.75f};  // of its top: width and depth
    float middle = 0.5f;     // how far back that lies
    bool hasStep = true;     // for a back row
    float bulbSize = 0.13f;
    Colour base = Rgb(0xE8453C), rim = Rgb(0xFFC93C), top = Rgb(0xFFE3BF), rings = Rgb(0xFBD3A4);
};
void AddPodium(Node* parent, const PodiumLook& look = {});

enum class BulbMotion : std::uint8_t { Beats, Still };
// A row of bulbs round the front of a podium, from left to right, named "ball" and their number.
void AddBulbs(Node* parent, const PodiumLook& look, Colour even, Colour odd, BulbMotion motion);

// A beam behind whoever stands there, and its light on the floor. Both are below the node that it answers.
Node* AddSpotlight(Node* parent, Vec3 at, float size = 1);

std::shared_ptr<const Pixels> NotePicture();

}  // namespace Decor

}  // namespace tovrik
