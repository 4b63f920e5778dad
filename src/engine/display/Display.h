// The game's window: shows the interface and the 3D world, and brings pointer, keyboard and focus to the game.
// Everything else runs without one.
#pragma once
#include <memory>
#include <string>

#include "engine/base/Pixels.h"

namespace tovrik {

struct DisplayOptions {
    std::string title = "TOVRIK";
    int width = 1280, height = 720;
    bool isForPhones = false;  // draws with OpenGL ES, as phones do
    bool isForStills = false;  // smooth edges even where there is no graphics card, whatever the time it takes
};

class Display {
public:
    // None on a machine without a screen; the log says why.
    static std::unique_ptr<Display> Create(const DisplayOptions& options = {});
    ~Display();

    // A message of the system's own, for what must be said before there is a game. Waits until it was read; false when
    // there is no screen.
    static bool Tell(const std::string& title, const std::string& text);

    // One whole frame: input, the world and the interface that exist, the picture. Held back to the frame rate wished
    // for. False once the program ends.
    bool RunFrame();

    // The same by its parts, for a main loop of one's own.
    void ReadInput();
    void Draw();

    Pixels Screenshot() const;  // the last picture drawn

private:
    struct Parts;
    explicit Display(std::unique_ptr<Parts> parts);
    std::unique_ptr<Parts> parts;
};

}  // namespace tovrik
