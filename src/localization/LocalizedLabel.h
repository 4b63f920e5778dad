// Keeps the label on the same node at the text of one key, whatever the language.
#pragma once
#include <string>

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

namespace tovrik {

class Label;

class LocalizedLabel final : public Component {
public:
    explicit LocalizedLabel(std::string key = "", std::string source = "")
        : key(std::move(key)), source(std::move(source)) {}

    std::string key;     // a screen that shows a text of its own clears it
    std::string source;  // a text kept beside the key; nothing reads it in the game
    void Apply();

private:
    void Enabled() override;
    Ref<Label> label;
};

}  // namespace tovrik
