// WheelFeed: lines that come, stay for some seconds and go, such as what the wheel brought to the others.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/interface/Label.h"
#include "engine/scene/Tween.h"

namespace tovrik {

struct WheelFeedSettings {
    Ref<Rect> container{};  // lays the lines out; none: the feed's own rect
    std::function<Label*(Parent parent, const std::string& text)> lineTemplate{};  // none: made with what follows
    float lineSeconds = 4, fadeSeconds = 0.25f;
    int maxLines = 4;
    std::string font{};
    float fontSize = 24;
    bool bold = false;
    Colour textColor{0.95f, 0.95f, 1, 1};
};

class WheelFeed final : public Component {
public:
    explicit WheelFeed(WheelFeedSettings s = {}) : settings(std::move(s)) {}

    void Push(const std::string& text);  // a blank one is ignored
    void Clear();                        // at once
    Rect* Container() const { return settings.container ? settings.container.Get() : node->rect; }

private:
    Label* MakeLine(const std::string& text) const;
    void Retire(const Ref<Label>& line);

    WheelFeedSettings settings;
    std::vector<Ref<Label>> lines;  // those that stay, oldest first
};

}  // namespace tovrik
