// The packs of all folders as they were last read: when one of hundreds has changed, only that one is read again.
//
// Each look asks whether a folder and its manifest are still the same: nothing that the game does to a pack leaves both
// as they were. Sounds and pictures that others have written over in their place are found by a worker, soon after the
// look. A pack of which a sound couldn't be decoded is read again, too: that may have been for a passing reason.
#pragma once
#include "engine/base/Files.h"
#include "themes/SoundTheme.h"

namespace tovrik {

class KeptPacks {
public:
    // Around a look at all folders: those that nobody reads in it are forgotten.
    static void BeginLook();
    static void EndLook();
    // As FolderThemeSource::LoadTheme does, or the pack it gave before.
    static SoundThemeRef Read(const Path& folder, const std::vector<Path>& places = {});

    static bool HaveChanged();  // whether the worker has found any since this was last asked: look again
    static void ResetState();
};

}  // namespace tovrik
