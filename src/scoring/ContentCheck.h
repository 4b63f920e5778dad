// Whether a take says what the reference says: lowers the score of one that has the melody but other words. Weighs only
// as much as the installed judge is sure of the reference, and never makes scoring fail.
#pragma once
#include <string_view>

#include "audio/AudioSamples.h"
#include "scoring/ContentJudge.h"
#include "scoring/ScoringSettings.h"

namespace tovrik {

struct ContentVerdict {
    bool checked = false;           // the reference was read, even if it weighs nothing
    float referenceConfidence = 0;  // 0 to 1, as are the others
    float weight = 0;
    float similarity = 0;  // -1 when the reference weighs nothing, so that the take wasn't read
    float multiplier = 1;  // of the score

    static ContentVerdict Skipped() { return {}; }
    bool operator==(const ContentVerdict&) const = default;
};

class ContentCheck {
public:
    static constexpr std::string_view ColumnKey = "content_check", CamelKey = "contentCheck";  // the server's switch
    static constexpr std::string_view LocalOffKey = "tovrik.content.localOff";

    static void ResetState();  // at launch; the readings of references are kept

    // The server's switch: "0" and "false" turn the check off, other texts on, a blank one changes nothing.
    static void ApplyRemote(std::string_view raw);
    static bool RemoteDisabled();

    static bool LocalOff();  // this device's own switch, stored
    static void SetLocalOff(bool isOff);

    // Callable from any thread, as are the rest.
    static bool Available(const ScoringSettingsRef& settings);
    // Reads the reference ahead of scoring. Its reading is kept as long as that very object lives.
    static void Prewarm(const AudioSamplesRef& reference, const ScoringSettingsRef& settings);
    static ContentVerdict Evaluate(const AudioSamplesRef& reference, const AudioSamplesRef& attempt,
                                   const ScoringSettingsRef& settings);

    static PhoneticReadingRef ReadReference(const AudioSamplesRef& reference);
    static AudioSamplesRef Prepare(const AudioSamplesRef& source);
    static float Similarity(const PhoneticReading& a, const PhoneticReading& b, float band);
    static float Ramp(float value, float low, float high);
};

}  // namespace tovrik
