// While it lives, every window keeps its place and size, whatever a program wishes: so do window managers that tile.
#pragma once

struct _XDisplay;

namespace tovrik {

class StubbornManager {
public:
    StubbornManager();
    ~StubbornManager();
    StubbornManager(const StubbornManager&) = delete;
    StubbornManager& operator=(const StubbornManager&) = delete;

private:
    _XDisplay* screen;
};

}  // namespace tovrik
