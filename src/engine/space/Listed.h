// Listed<T>: a component whose enabled instances can be gone through without searching the tree.
#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace tovrik {

template <class T> class Listed : public Component {
public:
    static const std::vector<T*>& AllEnabled() { return enabled; }  // in the order they were enabled
    static T* FirstEnabled() { return enabled.empty() ? nullptr : enabled.front(); }

private:
    friend T;
    Listed() = default;
    void Switched(bool on) final {
        if (on)
            enabled.push_back(static_cast<T*>(this));
        else
            std::erase(enabled, static_cast<T*>(this));
    }
    static inline std::vector<T*> enabled;
};

}  // namespace tovrik
