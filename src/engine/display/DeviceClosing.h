// Closing a sound device waits for its thread, and a device that has stopped answering never lets that one go on. So
// the game waits for a moment only.
#pragma once
#include <cstdint>
#include <memory>

namespace tovrik {

// Whether the device is closed. If not, its thread may still come back one day: `used` is what it then calls, and
// stays.
bool CloseDevice(std::uint32_t device, std::shared_ptr<void> used);

}  // namespace tovrik
