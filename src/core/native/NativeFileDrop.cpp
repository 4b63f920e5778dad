#include "core/native/NativeFileDrop.h"

#include <deque>
#include <mutex>
#include <utility>

#include "core/native/WindowDropHook.h"
#include "engine/device/AppPlatform.h"
#include "engine/device/Application.h"

namespace tovrik {

namespace {

struct Queue {
    std::mutex guard;
    std::deque<NativeFileDrop::Dropped> drops;

    void Add(NativeFileDrop::Dropped dropped) {
        if (dropped.paths.empty()) return;
        const std::lock_guard lock(guard);
        drops.push_back(std::move(dropped));
    }
};

Queue& Pending() {
    static Queue queue;
    return queue;
}

Subscription& Quitting() {
    static Subscription subscription;
    return subscription;
}

bool isHooked = false;

}  // namespace

bool NativeFileDrop::IsSupported() { return AppPlatform::IsWindows; }

bool NativeFileDrop::IsActive() { return isHooked; }

void NativeFileDrop::Enable() {
    if (isHooked || !InstallDropHook()) return;
    isHooked = true;
    Quitting() = Application::Quitting.On([] { Disable(); });
}

void NativeFileDrop::Disable() {
    if (!std::exchange(isHooked, false)) return;
    RemoveDropHook();
    const std::lock_guard lock(Pending().guard);
    Pending().drops.clear();
}

bool NativeFileDrop::TryDequeue(Dropped& dropped) {
    dropped = {};
    const std::lock_guard lock(Pending().guard);
    if (Pending().drops.empty()) return false;
    dropped = std::move(Pending().drops.front());
    Pending().drops.pop_front();
    return true;
}

void NativeFileDrop::Push(std::vector<Path> paths, Vec2 screenPoint) {
    Pending().Add({std::move(paths), screenPoint, true});
}

void NativeFileDrop::Push(std::vector<Path> paths) { Pending().Add({std::move(paths)}); }

}  // namespace tovrik
