// Scene-object templates: functions that build nodes, found by path where a name is asked for. Live nodes are never
// cloned.
#pragma once
#include <functional>
#include <string>
#include <string_view>

namespace tovrik {

class Node;

class Templates {
public:
    using Builder = std::function<void(Node* into)>;
    static void Register(std::string path, Builder build);
    static bool Has(std::string_view path);
    // A new child of `parent` named after the last part of the path; none for an unknown path.
    static Node* Make(std::string_view path, Node* parent);
    static void Reset();
};

}  // namespace tovrik
