// What the backend knows of the rooms in the browser beyond the transport's list: who hosts them, and how the host
// describes them. Kept for the whole run.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "backend/CommunityAnswers.h"
#include "core/Moment.h"
#include "engine/scene/Event.h"
#include "networking/RoomListing.h"

namespace tovrik {

class RoomInfos {
public:
    using Entry = RoomInfoEntry;
    static constexpr std::size_t MaxDescriptionLength = 40;  // in UTF-16 units, after Clean
    static constexpr double MinRefreshSeconds = 30, MissingRetrySeconds = 2;
    static constexpr int MaxMissingRetries = 6;  // for each room of which nothing is known

    static inline Event<> Changed;

    // The browser's: each frame, and when it opens or its list changed. They ask the backend when it is time to.
    static void RefreshMissing(const std::vector<RoomListing>& listed);
    static bool NoteWanted(const std::vector<RoomListing>& listed);  // true: others than before
    static void Refresh(bool force);

    // By the name of the session; an empty text where nothing is known.
    static const Entry* Find(const std::string& sessionName);
    // Whoever knows a room's name can tell the backend that they are its host: what others say of it counts for
    // nothing.
    static const Entry* Of(const RoomListing& room);
    static std::string HostName(const std::string& sessionName);
    static std::string Description(const std::string& sessionName);
    static bool IsFriendHost(const Entry* entry);

    // The local host's own words are shown at once.
    static void SetLocal(const std::string& sessionName, const std::string& hostName, const std::string& description);
    static std::string Clean(const std::string& description);  // as it is shown: one line, and not too long

    static void Simulate(const std::vector<Entry>& entries);  // shown instead of the true ones
    static void Apply(const std::vector<Entry>& answered);    // the backend's
    static void ResetState();

private:
    using Entries = std::map<std::string, Entry>;  // by room code in capitals, and also with its host
    static void Ask(const std::vector<std::string>& names);
    static Entries Gather(const std::vector<Entry>& entries);
    static bool Same(const Entries& entries);

    static inline Entries rooms, simulated;
    static inline std::map<std::string, int> missingTries;  // by session name in capitals
    static inline std::vector<std::string> wanted;          // session names
    static inline Moment lastRefresh, lastLook;             // for rooms of which nothing is known
};

}  // namespace tovrik
