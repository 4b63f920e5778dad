// What a picture costs, each figure beside the bare work: xvfb-run -s "-screen 0 1280x720x24" build/bin/display_bench
//
// With GALLIUM_NOOP=1 in front, Mesa draws nothing: what is left is the processor's share, which phones have, too.
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <fstream>
#include <functional>
#include <sstream>
#include <unistd.h>

#include "../Measure.h"
#include "engine/Frame.h"
#include "engine/device/DisplaySettings.h"
#include "engine/display/Display.h"
#include "engine/interface/Image.h"
#include "engine/interface/Interface.h"
#include "engine/scene/World.h"
#include "engine/space/Lights.h"
#include "engine/space/MeshRenderer.h"
#include "engine/space/Model.h"
#include "gallery/Pages.h"
#include "networking/RoomInfos.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/flow/RoomBrowserPanel.h"

using namespace tovrik;

static std::unique_ptr<Display> display;

static const bool IsDrawn = !std::getenv("GALLIUM_NOOP");

static void DrawFrame() {
    RunFrame(1.0 / 60, [] { display->Draw(); });
    if (IsDrawn) benchmark::DoNotOptimize(display->Screenshot().rgba.data());  // waits until it is drawn
}

// The first dialog of a program, its pictures and shapes included; then again. See opening/Main.cpp, too.
static void FrameWithNewDialog(benchmark::State& state) {
    for (int i = 0; i < 60; ++i) DrawFrame();
    for (auto _ : state) {
        ConfirmDialog::Tell("Sold out", "Somebody was faster.", "Never mind");
        for (int i = 0; i < 3; ++i) DrawFrame();
    }
    interface->Click(ConfirmDialog::Instance()->node->Child("Canvas/Panel/Buttons/Confirm")->rect);
}

static void FrameWithCharacters(benchmark::State& state) {
    FindPage("Characters")->build(world->ChangeScene("Characters"));
    Measure(state, DrawFrame);
}

// The same meshes, moved by the same bones, in one plain colour: no outline, no shadow, no interface.
static void FrameWithBareMeshes(benchmark::State& state) {
    Node* scene = world->ChangeScene("Bare");
    FindPage("Characters")->build(scene);
    scene->Child("Canvas")->Destroy();
    scene->Find<DirectionalLight>(In::Children)->shadowStrength = 0;
    for (MeshRenderer* renderer : scene->FindAll<MeshRenderer>(In::Children)) {
        renderer->receivesShadow = false;
        renderer->SetSharedMaterial(std::make_shared<Material>(MaterialKind::Unlit));
    }
    Measure(state, DrawFrame);
}

// With particles round all of them.
static void FrameWithAuras(benchmark::State& state) {
    FindPage("Auras")->build(world->ChangeScene("Auras"));
    for (int i = 0; i < 120; ++i) DrawFrame();  // until as many have died as are born
    Measure(state, DrawFrame);
}

static void CharactersMoving(benchmark::State& state) {
    FindPage("Characters")->build(world->ChangeScene("Moving"));
    Measure(state, [] { RunFrame(1.0 / 60); });
}

// What five characters can't do without: three products for each bone, to its parent, to its mesh and to the world.
static void ProductsOfBones(benchmark::State& state) {
    std::vector<Frame3D> bones(std::size_t(5) * Skeleton::Most);
    const Frame3D parent = Frame3D::Of({1, 2, 3}, Quaternion::About(Vec3::Up, 20), {0.9f, 0.9f, 0.9f});
    for (auto _ : state) {
        for (Frame3D& bone : bones) bone = parent.Nest(parent.Nest(parent.Nest(bone)));
        benchmark::DoNotOptimize(bones.data());
        benchmark::ClobberMemory();
    }
}

static void FrameWithNothing(benchmark::State& state) {
    world->ChangeScene("Nothing");
    Measure(state, DrawFrame);
}

// Small images painted anew in every frame: what 3,000 cost more than one is building, clipping and uploading them.
static void FrameWithImages(benchmark::State& state) {
    Canvas* canvas = AddCanvas(world->ChangeScene("Images"), "Canvas");
    for (int i = 0; i < state.range(0); ++i) {
        const int column = i % 75, row = i / 75;
        Add<Image>(canvas, "Image", {.tint = Rgb(std::uint32_t(i) * 5003)},
                   {.at = At(Align::BottomLeft, {8, 8}, {float(column) * 24, float(row) * 24})});
    }
    Measure(state, [&] {
        canvas->rect->Repaint();
        DrawFrame();
    });
}

static void CopyOf3000Images(benchmark::State& state) {
    const std::vector<Vertex> from(12'000);
    std::vector<Vertex> to(from.size());
    for (auto _ : state) {
        std::memcpy(to.data(), from.data(), from.size() * sizeof(Vertex));
        benchmark::DoNotOptimize(to.data());
        benchmark::ClobberMemory();
    }
}

// The browser of 200 rooms: all of them changed in each frame, or scrolled through at a good speed.
static void BrowseRooms(benchmark::State& state, const std::function<void(std::vector<RoomListing>&, int)>& act) {
    world->ChangeScene("Rooms");
    std::vector<RoomListing> rooms;
    std::vector<RoomInfos::Entry> infos;
    for (int i = 0; i < 200; ++i) {
        const std::string name = "ROOM" + std::to_string(i);
        rooms.emplace_back("E" + name, name, "eu", 1, 5, false, "FR", RoomMode::Classic, false);
        infos.push_back({.roomCode = name, .hostName = "Host " + name, .description = "All of " + name});
    }
    RoomInfos::Simulate(infos);
    RoomBrowserPanel::SimulateRooms(rooms);
    RoomBrowserPanel::Show();
    for (int i = 0; i < 120; ++i) DrawFrame();
    int frame = 0;
    Measure(state, [&] {
        act(rooms, ++frame);
        DrawFrame();
    });
    RoomBrowserPanel::Instance()->Close();
}

static void FrameWithChangedRooms(benchmark::State& state) {
    BrowseRooms(state, [](std::vector<RoomListing>& rooms, int frame) {
        std::ranges::rotate(rooms, rooms.begin() + 1);
        for (RoomListing& room : rooms) room.playerCount = 1 + frame % 5;
        RoomBrowserPanel::SimulateRooms(rooms);
    });
}

static void FrameWithScrolledRooms(benchmark::State& state) {
    auto* list = static_cast<ScrollView*>(nullptr);
    BrowseRooms(state, [&](std::vector<RoomListing>&, int frame) {
        if (!list) list = RoomBrowserPanel::Instance()->node->Find<ScrollView>(In::Children);
        list->SetPosition({0, float(frame * 40 % int(list->End().y))});
    });
}

BENCHMARK(FrameWithNewDialog)->Iterations(1)->Repetitions(2)->Unit(benchmark::kMillisecond);
BENCHMARK(FrameWithNothing)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond)->MinTime(1);
BENCHMARK(FrameWithBareMeshes)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond)->MinTime(2);
BENCHMARK(FrameWithCharacters)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond)->MinTime(2);
BENCHMARK(FrameWithAuras)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond)->MinTime(2);
BENCHMARK(CharactersMoving)->Unit(benchmark::kMicrosecond);
BENCHMARK(ProductsOfBones)->Unit(benchmark::kMicrosecond);
BENCHMARK(FrameWithImages)->Arg(1)->Arg(3000)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond)->MinTime(1);
BENCHMARK(FrameWithChangedRooms)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond)->MinTime(1);
BENCHMARK(FrameWithScrolledRooms)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond)->MinTime(1);
BENCHMARK(CopyOf3000Images)->Unit(benchmark::kMicrosecond);

static double SecondsSinceStart() {
    std::ifstream file("/proc/self/stat");
    std::stringstream text;
    text << file.rdbuf();
    std::istringstream fields(text.str().substr(text.str().rfind(')') + 2));
    std::string field;
    for (int i = 3; i <= 22; ++i) fields >> field;  // the 22nd is the start, in ticks since the machine's
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return double(now.tv_sec) + double(now.tv_nsec) * 1e-9 - std::stod(field) / double(sysconf(_SC_CLK_TCK));
}

int main(int count, char** arguments) {
    World theWorld;
    Interface theInterface({1280, 720});
    display = Display::Create({.width = 1280, .height = 720});
    if (!display) return 1;
    DisplaySettings::VerticalSync = false;
    const double window = SecondsSinceStart();
    FindPage("Characters")->build(world->scene);
    RunFrame(0.1, [] { display->Draw(); });
    std::printf("From the start of the process: window %.2f s, first picture with five characters %.2f s\n", window,
                SecondsSinceStart());
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
    display = nullptr;
}
