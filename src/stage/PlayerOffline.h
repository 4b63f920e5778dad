// Greys the character of a player who has left. For good: it stays as it is until the cast is made anew.
#pragma once
#include "engine/interface/Geometry.h"
#include "engine/scene/Component.h"

namespace tovrik {

class PlayerOffline final : public Component {
public:
    float remainingColor = 0.25f;  // the part of a material's own colour that is left
    float darkening = 0.45f;       // the part of black mixed in

    void Apply();  // once
    Colour Fade(Colour colour) const;

private:
    bool isApplied = false;
};

}  // namespace tovrik
