#include "ui/game/WheelFeed.h"

#include "engine/base/Text.h"
#include "engine/interface/RectTweens.h"

namespace tovrik {

Label* WheelFeed::MakeLine(const std::string& text) const {
    if (settings.lineTemplate) return settings.lineTemplate(Container(), text);
    return Add<Label>(Container(), "Line",
                      {.text = text,
                       .size = settings.fontSize,
                       .bold = settings.bold,
                       .font = settings.font,
                       .align = Align::Left,
                       .wrap = false});
}

void WheelFeed::Push(const std::string& text) {
    if (IsBlank(text)) return;
    Label* line = MakeLine(text);
    Colour clear = settings.textColor;
    clear.a = 0;
    line->SetColour(clear);
    TweenSetting(line, &LabelSettings::colour, settings.textColor,
                 {.seconds = settings.fadeSeconds, .ease = Ease::Linear, .realTime = true});
    lines.emplace_back(line);
    while (static_cast<int>(lines.size()) > std::max(settings.maxLines, 0)) Retire(lines.front());
    // The line's own, so that it ends with it.
    Sequence(line, {.realTime = true}).Wait(settings.lineSeconds).Call([this, line = Ref<Label>(line)] {
        Retire(line);
    });
}

void WheelFeed::Retire(const Ref<Label>& retired) {
    const Ref<Label> line = retired;  // which may lie in the list
    std::erase_if(lines, [&](const Ref<Label>& other) { return other.Get() == line.Get(); });
    if (!line) return;
    Colour clear = settings.textColor;
    clear.a = 0;
    TweenSetting(line.Get(), &LabelSettings::colour, clear,
                 {.seconds = settings.fadeSeconds, .ease = Ease::Linear, .realTime = true, .done = [line] {
                      if (line) line->node->Destroy();
                  }});
}

void WheelFeed::Clear() {
    for (const Ref<Label>& line : std::exchange(lines, {}))
        if (line) line->node->Destroy();
}

}  // namespace tovrik
