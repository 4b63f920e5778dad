// What frames cost the main thread on the game's screens, without drawing: half of them, all but one in a hundred, and
// the longest. Then the allocations of the frame in the middle and of the longest, and which canvases were painted how
// often.
//
// frames_bench [PAGE [SECONDS]]: one of them, or any other page of the gallery.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <string>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

#include "../Measure.h"
#include "engine/Frame.h"
#include "engine/base/Workers.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Textures.h"
#include "engine/scene/Objects.h"
#include "engine/sound/AudioMixer.h"
#include "gallery/Pages.h"

using namespace tovrik;

namespace {

struct Screen {
    const char* page;
    double seconds;
    std::vector<std::string> arguments{};
};
const Screen Screens[] = {{"Menu", 10}, {"Lobby", 10}, {"Game", 90, {"3"}}, {"Results", 10}};

struct Passed {
    double milliseconds, at;
    std::int64_t allocations;
};

void Measure(const Screen& screen) {
    constexpr double step = 1.0 / 60;
    World theWorld;
    Interface theInterface;
    const GalleryPage* page = FindPage(screen.page);
    if (!page) return void(std::printf("%s: no such page\n", screen.page));
    GalleryArguments = screen.arguments;
    page->build(world->scene);

    std::vector<Passed> frames;
    std::map<const Canvas*, std::uint32_t> versions;
    std::map<std::string, int> painted;
    for (double time = -page->seconds; time < screen.seconds; time += step) {  // it arrives first
        const std::int64_t allocations = AllocationsSoFar();
        const double start = ThreadSeconds();
        RunFrame(step);
        const double milliseconds = (ThreadSeconds() - start) * 1000;
        if (time >= 0) frames.push_back({milliseconds, time, AllocationsSoFar() - allocations});
        for (const Canvas* canvas : interface->Canvases())
            if (std::exchange(versions[canvas], canvas->picture.version) != canvas->picture.version && time >= 0)
                ++painted[canvas->node->name];
        Textures::TakeChanges([](int, const Texture&) {});
        AudioMixer::Advance(step);
        Workers::JoinAll();
    }
    std::ranges::sort(frames, {}, &Passed::milliseconds);
    const Passed &middle = frames[frames.size() / 2], &longest = frames.back();
    std::printf("%-10s %8.3f %8.3f %8.2f at %6.2f s %8lld %8lld  ", screen.page, middle.milliseconds,
                frames[frames.size() * 99 / 100].milliseconds, longest.milliseconds, longest.at,
                static_cast<long long>(middle.allocations), static_cast<long long>(longest.allocations));
    for (const auto& [name, count] : painted) std::printf(" %s %d", name.c_str(), count);
    std::printf(" of %zu\n", frames.size());
}

void MeasureApart(const Screen& screen) {  // each in a process of its own
    std::fflush(stdout);
    if (const pid_t child = fork(); child == 0) {
        Measure(screen);
        std::fflush(stdout);
        _exit(0);
    } else {
        waitpid(child, nullptr, 0);
    }
}

}  // namespace

int main(int count, char** arguments) {
    std::puts("Milliseconds   half      99%  longest              allocations    painted");
    const std::string only = count > 1 ? arguments[1] : "";
    bool isKnown = false;
    for (Screen screen : Screens) {
        if (!only.empty() && only != screen.page) continue;
        isKnown = true;
        if (count > 2) screen.seconds = std::atof(arguments[2]);
        MeasureApart(screen);
    }
    if (!isKnown) MeasureApart({arguments[1], count > 2 ? std::atof(arguments[2]) : 10});
}
