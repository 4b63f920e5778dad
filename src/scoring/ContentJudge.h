// Who reads sounds for the content check, and where the one installed is found.
#pragma once
#include <memory>

#include "audio/AudioSamples.h"
#include "scoring/PhoneticReading.h"

namespace tovrik {

class IContentJudge {
public:
    virtual ~IContentJudge() = default;
    virtual bool Ready() const = 0;
    // None when it cannot read: not ready, nothing to hear, or a failure that it has logged. Called from workers,
    // several at once.
    virtual PhoneticReadingRef Read(const AudioSamplesRef& samples) = 0;
};

// Callable from any thread. Whoever reads holds the judge meanwhile, so it may be replaced or removed at any time.
class ContentJudges {
public:
    static std::shared_ptr<IContentJudge> Current();  // none when none is installed
    static void SetCurrent(std::shared_ptr<IContentJudge> judge);
    static void ResetState() { SetCurrent(nullptr); }
};

}  // namespace tovrik
