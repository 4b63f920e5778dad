// The packs on their way into one root of PackFolders. Each is made beside its folder and takes its place whole, so a
// failure leaves what was installed before. One that is given back meanwhile never arrives.
#pragma once
#include <map>
#include <memory>
#include <set>
#include <string>

#include "engine/base/Files.h"
#include "engine/scene/Component.h"

namespace tovrik {

struct PackArrival {
    std::string id;
    float progress = 0;
    bool isWanted = true;  // false once the pack was given back
    std::string news;      // for the log, once it is in place
};
using PackArrivalRef = std::shared_ptr<PackArrival>;

class PackArrivals final : public Component {
public:
    PackArrivals(Path root, std::string tag) : root(std::move(root)), tag(std::move(tag)) {}  // "[Themes]", in the log

    PackArrivalRef Begin(const std::string& id);  // none when it is on its way already
    bool Contains(const std::string& id) const { return running.contains(id); }
    float Progress(const std::string& id) const;  // -1: it isn't on its way
    void GiveBack(const std::string& id);

    // Waits for `fill`, which makes the pack in its Staging folder and answers with the reason of a failure, else with
    // nothing. True once the pack is in place; what went wrong is in the log.
    Routine<bool> Bring(PackArrivalRef arrival, Routine<std::string> fill);
    Path Staging(const std::string& id) const;
    void Sweep() const;  // staging folders that interrupted installs left

private:
    const Path root;
    const std::string tag;
    std::map<std::string, PackArrivalRef> running;
    std::set<std::string> staged;  // whose staging folder is in use: for longer, when one was given back
};

}  // namespace tovrik
