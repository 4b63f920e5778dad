// Any text on labels of every kind, with marks and without.
#include <cmath>

#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/scene/World.h"
#include "localization/RtlTextHook.h"
#include "tests/fuzz/Fuzz.h"

namespace tovrik {

void Try(std::span<const std::uint8_t> input) {
    static World& theWorld = *new World;
    static Interface& screen = *new Interface;
    static Canvas* canvas = AddCanvas(theWorld.scene, "Canvas");
    static const std::vector<Label*> labels = [] {
        RtlTextHook::Install();
        std::vector<Label*> all;
        const LabelSettings kinds[] = {{.markup = false},
                                       {.smallest = 8, .ellipsis = true},
                                       {.justified = true, .lineSpacing = 0.8f},
                                       {.wrap = false, .ellipsis = true, .markup = false}};
        for (const LabelSettings& kind : kinds)
            all.push_back(Add<Label>(canvas, "Text", kind, {.at = At(Align::Centre, {300, 120})}));
        return all;
    }();
    for (Label* label : labels) {
        label->SetText(std::string(AsText(input)));
        const Vec2 size = label->PreferredSize(200);
        Demand(std::isfinite(size.x) && std::isfinite(size.y), "a text has a size");
        std::size_t next = 0;
        for (const Label::Line& line : label->Lines()) {
            Demand(line.first >= next && line.last >= line.first, "lines follow each other");
            next = line.last;
        }
        label->LinkAt({960, 540});
    }
    theWorld.Update(0.016);
    screen.Update();
    theWorld.EndFrame();
}

}  // namespace tovrik
