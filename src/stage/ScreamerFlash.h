// A frightening face that jumps onto the screen while a take with that penalty is heard.
#pragma once
#include <string>
#include <vector>

#include "engine/interface/Pictures.h"

namespace tovrik {

class ScreamerFlash {
public:
    static std::vector<Picture> ReadAhead();  // the faces: while they are kept, none comes late
    static void Show(float delaySeconds);
    static void ResetState();

private:
    static std::string ChooseFace();  // never the last one again, if there are others; empty: there is none

    static inline bool warned = false;
    static inline std::string lastShown;
};

}  // namespace tovrik
