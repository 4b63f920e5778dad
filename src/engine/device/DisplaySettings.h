// How the game wants to be shown. Anyone may change these at any time; the display follows at its next frame.
// Without a display they are remembered and change nothing.
#pragma once
#include "engine/device/Device.h"

namespace tovrik {

struct DisplaySettings {
    static inline WindowMode Mode = WindowMode::Windowed;
    static inline int WindowWidth = 0, WindowHeight = 0;  // wished for outside the full screen; 0: as it is
    static inline int ScreenWidth = 0, ScreenHeight = 0;  // told by the display; 0 without one
    static inline bool VerticalSync = true;
    static inline int FrameRateCap = 60;   // frames a second; 0: none
    static inline float RenderScale = 1;   // of the 3D picture's sides; the interface stays sharp
    static inline bool KeepAwake = false;  // the screen doesn't dim or lock

    // Copies of the 3D picture for the interface's shaders, which name them `blurredScene` and `sceneCopy`; an image
    // with the shader "Shaders/BlurredScene" is a pane of frosted glass. Each costs time only while it is on.
    static inline bool HasBlurredScene = false;
    static inline bool HasSceneCopy = false;

    static void Reset() {
        Mode = WindowMode::Windowed;
        WindowWidth = WindowHeight = ScreenWidth = ScreenHeight = 0;
        VerticalSync = true;
        FrameRateCap = 60;
        RenderScale = 1;
        KeepAwake = HasBlurredScene = HasSceneCopy = false;
    }
};

}  // namespace tovrik
