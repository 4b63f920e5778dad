#include "audio/MicrophonePermission.h"

#include <memory>
#include <string>
#include <utility>

#include "engine/base/Log.h"
#include "engine/device/Device.h"

namespace tovrik {

bool MicrophonePermission::IsGranted() { return Device().MicrophoneState() == MicrophoneAccess::Granted; }

void MicrophonePermission::Ensure(Callback<void(bool)> done) {
    auto settle = [done = std::move(done)](bool isGranted) {
        Log::Info(std::string("[Micro] Permission ") + (isGranted ? "accordee" : "refusee") + ".");
        done(isGranted);
        Answered.Raise(isGranted);
    };
    if (IsGranted()) {
        settle(true);
        return;
    }
    Device().AskForMicrophone(
        [settle = std::move(settle), isSettled = std::make_shared<bool>(false)](MicrophoneAccess access) {
            if (!std::exchange(*isSettled, true)) settle(access == MicrophoneAccess::Granted);
        });
}

}  // namespace tovrik
