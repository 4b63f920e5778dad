// White shapes drawn by code, to be tinted: nine-slice pictures, so that one serves every size. Each is drawn once.
#pragma once
#include "engine/interface/Pictures.h"

namespace tovrik {

class Shapes {
public:
    static Picture RoundedBox(int radius);            // at half its size, a circle
    static Picture Frame(int radius, int thickness);  // the rim of a rounded box
    // A rounded box that grows clear over `blur` pixels on either side of its edge; the picture reaches that much
    // further than the box.
    static Picture SoftBox(int radius, int blur);
    // What falls into a rounded box from its edges, as if it lay deeper; from the top for a `drop` above 0.
    static Picture InnerShadow(int radius, int blur, int drop);
};

}  // namespace tovrik
