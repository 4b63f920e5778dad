// Offers each pack that was just published from a desktop to the backend, from which phones download. The backend says
// whether they want it.
#pragma once
#include <string>

#include "engine/base/Files.h"
#include "engine/scene/PersistentSingleton.h"
#include "engine/scene/Routine.h"

namespace tovrik {

class MobilePackSync final : public PersistentSingleton<MobilePackSync> {
public:
    static constexpr const char* WantedOperation = "DorivThemes.php?action=MobileWanted";
    static constexpr const char* UploadOperation = "DorivThemes.php?action=UploadPack";
    static constexpr double AskTimeoutSeconds = 10, UploadTimeoutSeconds = 300;

    void OfferPublishedPack(const std::string& workshopId, const Path& folder);  // nothing without an identity

private:
    Routine<> Offer(std::string workshopId, Path folder);
};

}  // namespace tovrik
