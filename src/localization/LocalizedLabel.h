// Keeps the label on the same node at the text of one key, whatever the language; or at a text made of several values:
//     label->node->Add<LocalizedLabel>([this] { return Localized::Format("ban.hours", hoursLeft); });
#pragma once
#include <functional>
#include <string>

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

namespace tovrik {

class Label;

class LocalizedLabel final : public Component {
public:
    explicit LocalizedLabel(std::string key = "", std::string source = "")
        : key(std::move(key)), source(std::move(source)) {}
    explicit LocalizedLabel(std::function<std::string()> text) : text(std::move(text)) {}

    std::string key;                    // a screen that shows a text of its own clears it
    std::string source;                 // a text kept beside the key; nothing reads it in the game
    std::function<std::string()> text;  // asked instead of looking up the key, while it is set
    void Apply();                       // call it when the values in the text have changed

private:
    void Enabled() override;
    Ref<Label> label;
};

}  // namespace tovrik
