// The stage on which the show plays: a wall that moves with the sound, a podium with bulbs, loudspeakers, and a cast
// that breathes, blinks and looks about.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/interface/Geometry.h"
#include "engine/scene/Geometry3D.h"

namespace tovrik {

class Node;

// The cells of a face's picture.
enum class Mood : std::uint8_t {
    Neutral,
    Happy,
    VeryHappy,
    Sad,
    Crying,
    Angry,
    Shocked,
    Exhausted,
    Proud,
    Scared,
    Singing,
    Blink
};

struct CastMember {
    std::string name;
    Vec3 place;
    Mood mood = Mood::Happy;
    const char* clip = nullptr;  // played over and over; none: it stands and breathes
    float turn = 0;              // degrees, besides facing the camera
    float block = 0;             // the height of what it stands on, besides the floor
    Colour blockColour{};
};

struct ShowSettings {
    Colour near, far;            // of the wall: its middle and its ends
    Vec2 soundFrom{0.5f, 0.3f};  // where the rings begin, in parts of the wall
    float loudness = 0.5f;
    float light = 1;                // 0.1 while a take is played back
    std::optional<Vec3> spotlit{};  // then this place is lit from above
    Vec3 eye{0, 1.55f, -8.2f}, eyeTo{0, 1.0f, 0};
    float fieldOfView = 24;
    std::optional<Vec3> notesFrom{};  // whoever sings
    bool hasConfetti = false;
    std::vector<CastMember> cast;
};

void BuildShow(Node* scene, const ShowSettings& settings);

// Someone who comes later than the rest of the cast. All of them lies below the new node; `number` keeps them from
// breathing and blinking with the others.
Node* AddCastMember(Node* scene, const CastMember& member, int number = 0);

}  // namespace tovrik
