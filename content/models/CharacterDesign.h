#pragma once

#include "DistanceField.h"

namespace tovrik {

// How the painted face of one character differs from the others.
// Lengths are in units of the face picture, which reaches from -1 to 1.
struct FaceStyle {
    uint32_t iris = 0x3a2a5c;
    uint32_t brow = 0x2a1838;
    uint32_t blush = 0xff6f7d;
    float eyeSpacing = 0.36f;
    float eyeHeight = 0.10f;
    glm::vec2 eyeSize{0.25f, 0.33f};
    float mouthHeight = -0.46f;
    float mouthSize = 1.0f;
    float browWidth = 0.075f;
    bool lashes = false;
    bool bigFrontTeeth = false;
    bool fangs = false;
    bool freckles = false;
    bool nostrils = false;
};

struct CharacterDesign {
    std::string name;
    BodyPlan plan{};
    std::vector<Piece> pieces{};
    FaceStyle face{};
    glm::vec3 faceCentre{0, 0.22f, 0};  // relative to the neck; the face picture is projected from here
    float faceAngle = 50.0f;            // degrees from the middle of the picture to its border
};

// The character of this name; an unknown one is an error.
CharacterDesign DesignCharacter(std::string_view name);

// Small things that fly: they are modelled around their middle.
struct PropDesign {
    std::string name;
    // What flies is modelled as large as a head: the sculpture's detail is made for characters.
    float scale = 0.25f;
    std::vector<Piece> pieces{};
};
PropDesign DesignProp(std::string_view name);

// In DesignsOfPeople.cpp, DesignsOfAnimals.cpp and DesignsOfExclusives.cpp.
CharacterDesign DesignZiggy();
CharacterDesign DesignTilda();
CharacterDesign DesignMerlo();
CharacterDesign DesignBruno();
CharacterDesign DesignFenna();
CharacterDesign DesignMomo();
CharacterDesign DesignPingo();
CharacterDesign DesignRexi();
CharacterDesign DesignVolto();
CharacterDesign DesignGourdon();
CharacterDesign DesignStella();

}  // namespace tovrik
