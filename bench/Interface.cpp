// The interface: what a frame costs when everything, a little or nothing changed; beside the bare work on as much data.
#include <benchmark/benchmark.h>
#include <cstdlib>

#include "Measure.h"
#include "engine/interface/DistanceField.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Widgets.h"
#include "engine/scene/Objects.h"

using namespace tovrik;

namespace {

struct Panel {
    World theWorld;
    Interface screen;
    Canvas* canvas = AddCanvas(world->scene, "Canvas");
    ScrollView* list = nullptr;

    void Frame() {
        world->Update(1.0 / 60);
        screen.Update();
        world->EndFrame();
    }
    void AddRows(int count = 100) {  // of 6 rects each
        auto* panel = Add<Column>(canvas, "Panel", {.padding = 24, .spacing = 16, .expand = Axes::Width},
                                  {.at = At(Align::Centre, {900, 900})});
        list = Add<ScrollView>(panel, "List", {}, {.flexible = {.height = 1}});
        list->content->Also<Column>({.spacing = 8, .expand = Axes::Width});
        for (int i = 0; i < count; ++i) {
            auto* row = Add<Row>(list->content, "Row", {.padding = {16, 8}, .spacing = 16, .align = Align::Left});
            row->Also<Image>();
            Add<Image>(row, "Face", {.aspect = Aspect::Keep}, {.preferred = {64, 64}});
            Add<Label>(row, "Name", {.text = "Player number " + std::to_string(i), .wrap = false, .ellipsis = true},
                       {.flexible = {.width = 1}});
            Add<Label>(row, "State", {.text = "not ready", .size = 28});
            auto* button = Add<Row>(row, "Kick", {.padding = {32, 16}});
            Add<Label>(button, "Text", {.text = "Kick", .bold = true});
            button->Also<Button>();
        }
        Frame();
    }
};

void OutdateAll(Rect* r) {
    r->Remeasure();
    for (auto& child : r->node->ChildList()) OutdateAll(child->rect);
}

void PanelLaidOutWhole(benchmark::State& state) {
    Panel panel;
    panel.AddRows();
    Measure(state, [&] {
        OutdateAll(panel.canvas->rect);
        panel.canvas->rect->SettleAll();
    });
}

float Visit(const Rect* r) {
    float sum = r->OnParent().origin.x;
    for (auto& child : r->node->ChildList()) sum += Visit(child->rect);
    return sum;
}
void PanelVisitedOnce(benchmark::State& state) {  // the floor: every rect is looked at
    Panel panel;
    panel.AddRows();
    for (auto _ : state) benchmark::DoNotOptimize(Visit(panel.canvas->rect));
}

void PanelOneTextChanged(benchmark::State& state) {
    Panel panel;
    panel.AddRows();
    auto* name = panel.list->content->node->ChildList()[3]->Child<Label>("Name");
    int i = 0;
    Measure(state, [&] {
        name->SetText((++i & 1) != 0 ? "Now this" : "Now that one");
        panel.screen.Update();
    });
}

void PanelNothingChanged(benchmark::State& state) {
    Panel panel;
    panel.AddRows();
    panel.screen.Point({960, 540});
    Measure(state, [&] { panel.screen.Update(); });
}

void FrameNothingChanged(benchmark::State& state) {  // with all components' callbacks and the resting pointer
    Panel panel;
    panel.AddRows();
    Measure(state, [&] {
        panel.screen.Point({960, 540});
        panel.Frame();
    });
}

void ListScrolled(benchmark::State& state) {  // what lies beyond the window should cost next to nothing
    Panel panel;
    panel.AddRows(int(state.range(0)));
    float at = 0;
    Measure(state, [&] {
        at = at > 500 ? 0 : at + 7;
        panel.list->SetPosition({0, at});
        panel.Frame();
    });
}

constexpr int Quads = 3'000;

void QuadsBuiltAndClipped(benchmark::State& state) {
    DrawList list;
    for (auto _ : state) {
        list.Clear();
        Painter painter(list);
        painter.clip = {{100, 100}, {1800, 1000}};
        for (int i = 0; i < Quads; ++i) {
            const int column = i % 60, row = i / 60;
            Vec2 corner{float(column) * 32, float(row) * 21};
            painter.Quad({.shape = 1}, {corner, corner + Vec2{30, 20}}, {{0, 0}, {1, 1}}, {1, 1, 1, 0.5f});
        }
    }
    benchmark::DoNotOptimize(list);
}

void QuadsOnlyWritten(benchmark::State& state) {  // the floor: as many vertices and indices
    DrawList list;
    for (auto _ : state) {
        list.Clear();
        for (std::uint32_t i = 0; i < Quads; ++i) {
            for (float corner : {0.0f, 1.0f, 2.0f, 3.0f})
                list.vertices.push_back({{corner, corner}, {corner, corner}, i, 1});
            for (std::uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) list.indices.push_back(i * 4 + corner);
        }
    }
    benchmark::DoNotOptimize(list);
}

void LetterTurnedIntoDistances(benchmark::State& state) {
    constexpr std::size_t side = 64;
    std::vector<std::uint8_t> coverage(side * side);
    for (std::size_t y = 10; y < 54; ++y)
        for (std::size_t x = 10; x < 54; ++x) coverage[y * side + x] = (x / 4 + y / 6) % 3 != 0 ? 255 : 90;
    for (auto _ : state) benchmark::DoNotOptimize(DistanceField(coverage, side, side, 8));
}

}  // namespace

BENCHMARK(PanelLaidOutWhole)->Unit(benchmark::kMicrosecond);
BENCHMARK(PanelVisitedOnce)->Unit(benchmark::kMicrosecond);
BENCHMARK(PanelOneTextChanged)->Unit(benchmark::kMicrosecond);
BENCHMARK(PanelNothingChanged)->Unit(benchmark::kMicrosecond);
BENCHMARK(FrameNothingChanged)->Unit(benchmark::kMicrosecond);
BENCHMARK(ListScrolled)->Arg(1000)->Arg(20)->Unit(benchmark::kMicrosecond);
BENCHMARK(QuadsBuiltAndClipped)->Unit(benchmark::kMicrosecond);
BENCHMARK(QuadsOnlyWritten)->Unit(benchmark::kMicrosecond);
BENCHMARK(LetterTurnedIntoDistances)->Unit(benchmark::kMicrosecond);
