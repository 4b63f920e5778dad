#include "engine/interface/RowsInSight.h"

#include "engine/scene/Callback.h"

namespace tovrik {

static constexpr float Beyond = 128;  // shadows reach into the view, and so does the next row soon

RowsInSight* RowsInSight::Of(Parent list) {
    auto* known = list.node->Find<RowsInSight>(In::Self, WithInactive);
    return known ? known : list.node->Add<RowsInSight>();
}

void RowsInSight::Fill(Rect* row, std::function<void()> fill, std::function<void()> empty) {
    waiting.push_back({row, std::move(fill), std::move(empty)});
    rect->Repaint();
}

bool RowsInSight::IsWithin(const Box& view, const Line& line) const {
    return !rect->OnParent().Nest(line.row->OnParent()).Around(line.row->Bounds()).And(view).IsEmpty();
}

void RowsInSight::Prepare() {
    if ((waiting.empty() && filled.empty()) || !rect->Parent()) return;
    const Box view = rect->Parent()->Bounds();
    EmptyFar(view);
    std::vector<Line> seen;
    std::erase_if(waiting, [&](Line& one) {
        if (!one.row) return true;
        if (!one.row->node->IsActiveSelf() || !IsWithin(view.Without(-Beyond), one)) return false;
        seen.push_back(std::move(one));
        return true;
    });
    for (Line& one : seen) {
        if (one.row) CallGuarded("row", one.fill);
        if (one.empty) filled.push_back(std::move(one));
    }
    if (!seen.empty()) rect->Rebuild();  // what was added is about to be painted
}

void RowsInSight::EmptyFar(const Box& view) {
    const Box near = view.Without(Margins(-2 * view.Size().x, -2 * view.Size().y)).Without(-Beyond);
    std::erase_if(filled, [&](Line& one) {
        if (!one.row) return true;
        if (IsWithin(near, one)) return false;
        CallGuarded("row", one.empty);
        waiting.push_back(std::move(one));
        return true;
    });
}

}  // namespace tovrik
