// OGRE, started on the window's OpenGL context.
#pragma once
#include <OgreRenderWindow.h>
#include <OgreRoot.h>
#include <memory>

#include "engine/base/Pixels.h"

namespace tovrik {

class Renderer {
public:
    static std::unique_ptr<Renderer> Create(int width, int height, bool isForPhones);  // none: refused, and logged
    ~Renderer();
    Renderer(const Renderer&) = delete;
    Renderer& operator=(const Renderer&) = delete;

    Ogre::RenderWindow* Target() const { return target; }
    void SetSize(int width, int height);
    void Draw(double seconds);
    static Pixels Read(Ogre::RenderTarget* target);

private:
    Renderer();
    struct LogLink;
    std::unique_ptr<LogLink> log;
    std::unique_ptr<Ogre::Root> root;
    Ogre::RenderWindow* target = nullptr;
};

}  // namespace tovrik
