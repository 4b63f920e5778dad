// Scenes by name, each built by a registered function. The change is bare: the game goes through its SceneLoader, which
// alone has the veil and the music.
#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "engine/scene/Event.h"

namespace tovrik {

class Node;

class Scenes {
public:
    using Builder = std::function<void(Node* scene)>;
    static void Register(std::string name, Builder build);
    static bool IsKnown(std::string_view name);

    // Replaces the present scene at the start of the next frame; nodes marked to survive stay. False, and nothing
    // happens, for an unknown name. A further request before then takes the place of this one.
    static bool Load(std::string_view name);
    static bool LoadNow(std::string_view name);  // before this returns: for the launch and for tests
    static bool IsLoading();
    static std::string Active();  // the name of the present scene

    // Both with its name, once its objects exist and before any is Started; in this order.
    static inline Event<std::string> ActiveChanged;
    static inline Event<std::string> Loaded;

    static void Proceed();  // called by the frame
    static void Reset();
};

}  // namespace tovrik
