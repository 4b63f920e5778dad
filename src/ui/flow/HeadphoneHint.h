// Reminds phone players of their headphones, once a run, while the game would come out of the loudspeaker.
#pragma once

namespace tovrik {

class HeadphoneHint {
public:
    static constexpr const char* TitleIcon = "<sprite name=\"headphone\">";
    static void ShowIfDue();  // when the main menu starts
    static void ResetState() { shown = false; }

private:
    static inline bool shown = false;
};

}  // namespace tovrik
