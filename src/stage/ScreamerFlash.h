// A frightening face that jumps onto the screen while a take with that penalty is heard.
#pragma once
#include <string>

namespace tovrik {

class ScreamerFlash {
public:
    static void ReadAhead();  // the faces, so that the first one holds up no frame
    static void Show(float delaySeconds);
    static void ResetState();

private:
    static std::string ChooseFace();  // never the last one again, if there are others; empty: there is none

    static inline bool warned = false;
    static inline std::string lastShown;
};

}  // namespace tovrik
