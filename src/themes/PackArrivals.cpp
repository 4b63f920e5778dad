#include "themes/PackArrivals.h"

#include "engine/base/Log.h"
#include "themes/PackFolders.h"

namespace tovrik {

PackArrivalRef PackArrivals::Begin(const std::string& id) {
    if (Contains(id)) return nullptr;
    const auto arrival = std::make_shared<PackArrival>(PackArrival{.id = id});
    running[id] = arrival;
    return arrival;
}

float PackArrivals::Progress(const std::string& id) const {
    const auto found = running.find(id);
    return found == running.end() ? -1 : found->second->progress;
}

void PackArrivals::GiveBack(const std::string& id) {
    if (const auto given = running.extract(id)) given.mapped()->isWanted = false;
}

Routine<bool> PackArrivals::Bring(PackArrivalRef arrival, Routine<std::string> fill) {
    const std::string& id = arrival->id;
    // One that was given back may still be tidying up.
    while (arrival->isWanted && staged.contains(id)) co_await NextFrame();
    if (!arrival->isWanted) co_return false;

    const Path staging = Staging(id);
    staged.insert(id);
    std::string failure, obstacle;
    try {
        if (!Files::MakeEmptyFolder(staging, &obstacle)) {
            failure = "installation : " + obstacle;
        } else {
            failure = co_await std::move(fill);
        }
    } catch (const std::exception& e) { failure = std::string("installation : ") + e.what(); }
    if (failure.empty() && arrival->isWanted && !Files::Swap(staging, root / id, &obstacle))
        failure = "installation : " + obstacle;
    PackFolders::Delete(staging, tag);
    staged.erase(id);
    if (!arrival->isWanted) co_return false;

    running.erase(id);
    const bool isInPlace = failure.empty();
    if (isInPlace) {
        Log::Info(arrival->news);
    } else {
        Log::Warning(tag + " Pack " + id + " non installe : " + failure + ".");
    }
    co_return isInPlace;
}

Path PackArrivals::Staging(const std::string& id) const {
    return root / (id + std::string(PackFolders::PartialSuffix));
}

void PackArrivals::Sweep() const {
    for (const Path& folder : Files::Folders(root)) {
        const std::string name = folder.filename();
        if (name.ends_with(PackFolders::PartialSuffix) &&
            !staged.contains(name.substr(0, name.size() - PackFolders::PartialSuffix.size())))
            PackFolders::Delete(folder, tag);
    }
}

}  // namespace tovrik
