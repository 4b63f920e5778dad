#include "engine/display/DeviceClosing.h"

#include <SDL.h>
#include <chrono>
#include <future>
#include <thread>

namespace tovrik {

bool CloseDevice(std::uint32_t device, std::shared_ptr<void> used) {
    constexpr std::chrono::seconds patience{1};
    std::promise<void> closing;
    auto closed = closing.get_future();
    std::thread thread([device, used = std::move(used), closing = std::move(closing)]() mutable {
        SDL_CloseAudioDevice(device);
        closing.set_value();
    });
    const bool isClosed = closed.wait_for(patience) == std::future_status::ready;
    if (isClosed)
        thread.join();
    else
        thread.detach();
    return isClosed;
}

}  // namespace tovrik
