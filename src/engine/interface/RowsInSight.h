// RowsInSight: a long list opens at once, because its rows are filled only when they come into sight. Until then each
// is an empty place of its height, so the list is as long as it will be. What is filled stays: fields keep their text
// and their caret, and buttons whoever presses them.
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
    void Fill(Rect* row, std::function<void()> fill);

    void Prepare() override;

private:
    struct Waiting {
        Ref<Rect> row;
        std::function<void()> fill;
    };
    std::vector<Waiting> waiting;
};

}  // namespace tovrik
