// RowsInSight: a long list opens at once, because its rows are filled only when they come into sight. Until then each
// is an empty place of its height, so the list is as long as it will be. What is filled stays: fields keep their text
// and their caret, and buttons whoever presses them. Rows of large pictures may be emptied again.
//     Rect* row = AddRect(list->content, "Friend", {.minimum = {.height = 76}});
//     RowsInSight::Of(list->content)->Fill(row, [=] { row->Also<Row>(...); Add<Label>(row, "Name", ...); });
#pragma once
#include <functional>
#include <vector>

#include "engine/interface/Rect.h"

namespace tovrik {

class RowsInSight final : public Part {
public:
    static RowsInSight* Of(Parent list);  // the content of a ScrollView; each has one
    // `fill` adds to the row alone, and leaves its height as it is. It is never called for a row that is gone by then.
    // `empty`, if given, takes that away again once the row is far out of sight; `fill` brings it back.
    void Fill(Rect* row, std::function<void()> fill, std::function<void()> empty = {});

    void Prepare() override;

private:
    struct Line {
        Ref<Rect> row;
        std::function<void()> fill, empty;
    };
    bool IsWithin(const Box& view, const Line& line) const;
    void EmptyFar(const Box& view);
    std::vector<Line> waiting, filled;  // filled: those that can be emptied
};

}  // namespace tovrik
