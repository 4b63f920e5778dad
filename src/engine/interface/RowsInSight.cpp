#include "engine/interface/RowsInSight.h"

#include "engine/scene/Callback.h"

namespace tovrik {

RowsInSight* RowsInSight::Of(Parent list) {
    auto* known = list.node->Find<RowsInSight>(In::Self, WithInactive);
    return known ? known : list.node->Add<RowsInSight>();
}

void RowsInSight::Fill(Rect* row, std::function<void()> fill) {
    waiting.push_back({row, std::move(fill)});
    rect->Repaint();
}

void RowsInSight::Prepare() {
    if (waiting.empty() || !rect->Parent()) return;
    constexpr float beyond = 128;  // shadows reach into the view, and so does the next row soon
    const Box view = rect->Parent()->Bounds().Without(-beyond);
    const Frame2D axes = rect->OnParent();
    std::vector<Waiting> seen;
    std::erase_if(waiting, [&](Waiting& one) {
        if (!one.row) return true;
        if (!one.row->node->IsActiveSelf()) return false;
        if (axes.Nest(one.row->OnParent()).Around(one.row->Bounds()).And(view).IsEmpty()) return false;
        seen.push_back(std::move(one));
        return true;
    });
    for (const Waiting& one : seen)
        if (one.row) CallGuarded("row", one.fill);
    if (!seen.empty()) rect->Rebuild();  // what was added is about to be painted
}

}  // namespace tovrik
