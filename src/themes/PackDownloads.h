// The packs that the player fetches and gives back, wherever that was asked: the lobby's covers and the browser's cards
// show the same. A download is watched until its pack is here, or until nothing has moved for a while; it goes on
// whatever the player looks at.
#pragma once
#include <map>
#include <set>
#include <string>

#include "engine/scene/Callback.h"
#include "engine/scene/PersistentSingleton.h"

namespace tovrik {

// Packs go by their workshop id. All of it does nothing, and answers no, while there is no workshop.
class PackDownloads final : public PersistentSingleton<PackDownloads> {
public:
    static constexpr double StallSeconds = 45, LookSeconds = 0.4;

    static inline Event<std::string> Changed;  // with the pack's id: its download moved or ended, or it is given back

    static void Start(const std::string& itemId);  // anew, if it is installed; joins one that runs already
    static bool IsRunning(const std::string& itemId);
    static float Progress(const std::string& itemId);    // 0 to 1; below 0: nobody knows
    static std::string Text(const std::string& itemId);  // how far it is, for the player
    static bool HasStalled(const std::string& itemId);   // the last one: offer to try again

    static bool IsHere(const std::string& itemId);  // installed, and not being given back
    // Ends its download, too. Answers whether the workshop agreed; else the pack is still here.
    static void GiveBack(const std::string& itemId, Callback<void(bool)> done = {});
    static bool IsAnyLeaving();

private:
    Routine<> Watch(std::string itemId);
    void End(const std::string& itemId, bool isStalled);

    std::map<std::string, Ref<Task>> watches;
    std::set<std::string> stalled, leaving;
};

}  // namespace tovrik
