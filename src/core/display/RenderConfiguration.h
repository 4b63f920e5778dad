// How the game is drawn where nothing else asks for more: "RenderSettings" among the resources.
#pragma once

namespace tovrik {

struct RenderConfiguration {
    float phoneRenderScale = 0.8f;  // of the 3D picture's sides; phones are sharp enough with less
    bool interfaceBlur = true;      // may be asked for
    bool sceneCopy = true;          // may be asked for

    static void Apply();

    template <class F> void Fields(F& f) {
        f("phoneRenderScale", phoneRenderScale);
        f("interfaceBlur", interfaceBlur);
        f("sceneCopy", sceneCopy);
    }
};

}  // namespace tovrik
