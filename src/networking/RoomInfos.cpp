/*
 * Caches who hosts the listed rooms and how they are described, and spaces out the requests that
 * fill the cache. RefreshMissing notes the listed names and looks for unknown rooms, while Refresh
 * asks again for the noted ones; both end in Ask, whose answer passes through Apply into the
 * cache. Lookups go through Find, where simulated entries come before real ones. An answered entry
 * is kept under its room code and again with its host, which lets Of prefer the host's own words.
 */
#include "networking/RoomInfos.h"

#include <algorithm>
#include <utility>

#include "backend/TovrikBackend.h"
#include "engine/base/Text.h"
#include "networking/FriendService.h"

namespace tovrik {

namespace {
bool IsGameRunning() { return world && !world->quitting; }

std::string ClaimOf(const std::string& hostId, const std::string& roomCode) { return roomCode + "/" + hostId; }
}  // namespace

void RoomInfos::RefreshMissing(const std::vector<RoomListing>& listed) {
    if (listed.empty() || !IsGameRunning()) return;
    // A changed list lifts the pause since the last look, but a request less than 2 seconds old
    // still holds the next one back.
    if (NoteWanted(listed)) lastLook = {};
    if (lastRefresh.IsWithin(MissingRetrySeconds) || lastLook.IsWithin(MissingRetrySeconds)) return;
    // Set even if nothing proves missing, so the list is not searched again in each frame.
    lastLook = Moment::Now();
    std::vector<std::pair<int*, const std::string*>> missing;  // how often each was asked for, and its name
    for (const RoomListing& room : listed) {
        if (room.sessionName.empty() || Of(room)) continue;
        int& tries = missingTries[ToUpper(room.sessionName)];
        // The pointer survives later insertions, because a std::map does not move its elements.
        if (tries < MaxMissingRetries) missing.emplace_back(&tries, &room.sessionName);
    }
    if (missing.empty()) return;
    // A request holds only so many rooms: those that were asked for least come first, and then the first of the list.
    std::ranges::stable_sort(missing, {}, [](const auto& room) { return *room.first; });
    missing.resize(std::min<std::size_t>(missing.size(), TovrikBackend::MaxRoomCodesPerRequest));
    std::vector<std::string> names;
    for (const auto& [tries, name] : missing) {
        // Counted on asking, not on an answer, so a room that stays unknown drops out after 6
        // tries.
        ++*tries;
        names.push_back(*name);
    }
    // A list that fits is asked for whole, which also refreshes the known rooms. Otherwise the
    // names picked above go ahead of it.
    if (wanted.size() <= TovrikBackend::MaxRoomCodesPerRequest) return Ask(wanted);
    names.insert(names.end(), wanted.begin(), wanted.end());
    Ask(names);
}

bool RoomInfos::NoteWanted(const std::vector<RoomListing>& listed) {
    // Compared in order: the same rooms sorted differently count as another list.
    if (std::ranges::equal(wanted, listed, {}, {}, &RoomListing::sessionName)) return false;
    wanted.clear();
    for (const RoomListing& room : listed) wanted.push_back(room.sessionName);
    return true;
}

void RoomInfos::Refresh(bool force) {
    if (!IsGameRunning() || wanted.empty()) return;
    // Requests of RefreshMissing restart these 30 seconds too, since they also go through Ask.
    if (!force && lastRefresh.IsWithin(MinRefreshSeconds)) return;
    Ask(wanted);
}

void RoomInfos::Ask(const std::vector<std::string>& names) {
    const Ref<TovrikBackend> backend = TovrikBackend::Instance();
    if (!backend) return;
    // Taken on sending, so a slow answer does not let further requests pile up.
    lastRefresh = Moment::Now();
    backend->FetchRoomInfos(names, [](const std::optional<std::vector<Entry>>& answer) {
        if (answer) Apply(*answer);
    });
}

// The pointer leads into a map: do not keep it past the next Simulate or ResetState.
const RoomInfos::Entry* RoomInfos::Find(const std::string& sessionName) {
    if (sessionName.empty()) return nullptr;
    const std::string name = ToUpper(sessionName);
    for (const Entries* known : {&simulated, &rooms})
        if (const auto found = known->find(name); found != known->end()) return &found->second;
    // Or under its invitation code, which is the name behind the letter of a region.
    std::string code = " " + name;
    // B2345 is found under EB2345, for example; the first letter with a match wins.
    for (code[0] = 'A'; code[0] <= 'Z'; ++code[0])
        if (const auto found = rooms.find(code); found != rooms.end()) return &found->second;
    return nullptr;
}

const RoomInfos::Entry* RoomInfos::Of(const RoomListing& room) {
    if (!room.hostId.empty())
        if (const Entry* own = Find(ClaimOf(room.hostId, room.sessionName))) return own;
    const Entry* entry = Find(room.sessionName);
    // An entry is refused when both hosts are known and differ: a listing of h1 gets nothing from
    // an entry of h2. If either is empty, the entry stands.
    const bool isOthers = entry && !entry->hostId.empty() && !room.hostId.empty() && entry->hostId != room.hostId;
    return isOthers ? nullptr : entry;
}

std::string RoomInfos::HostName(const std::string& sessionName) {
    const Entry* entry = Find(sessionName);
    return entry ? entry->hostName : "";
}

std::string RoomInfos::Description(const std::string& sessionName) {
    const Entry* entry = Find(sessionName);
    return entry ? entry->description : "";
}

bool RoomInfos::IsFriendHost(const Entry* entry) {
    return entry && (entry->simulatedFriend || FriendServices::IsFriend(entry->hostId));
}

void RoomInfos::SetLocal(const std::string& sessionName, const std::string& hostName, const std::string& description) {
    if (sessionName.empty()) return;
    const Entry* known = Find(sessionName);
    if (known && known->hostName == hostName && known->description == description) return;
    // With no host in the entry, Of does not refuse it for a listing that names one.
    rooms[ToUpper(sessionName)] = {
        .roomCode = sessionName, .hostId = "", .hostName = hostName, .description = description};
    Changed.Raise();
}

std::string RoomInfos::Clean(const std::string& description) {
    std::u32string kept;
    bool isGap = false;
    for (const char32_t letter : ToLetters(description)) {
        // What remains takes one UTF-16 unit per letter, so the cut at the end counts units as
        // well.
        if (letter > 0xFFFF) continue;  // emoji and the like
        if (IsControl(letter) || IsWhiteSpace(letter)) {
            // A gap is written with the next letter, so none stands at the start and several in a
            // row become one space: "  a \n b" gives "a b".
            isGap = !kept.empty();
            continue;
        }
        if (isGap) kept += U' ';
        isGap = false;
        kept += letter;
    }
    return ToUtf8(kept.substr(0, MaxDescriptionLength));
}

RoomInfos::Entries RoomInfos::Gather(const std::vector<Entry>& entries) {
    Entries gathered;  // of several with one code the first counts
    for (const Entry& entry : entries) {
        if (entry.roomCode.empty()) continue;
        // An emplace does not overwrite. If h1 and then h2 describe ABCDE, the bare code leads to
        // h1, while each also has a key of its own.
        gathered.emplace(ToUpper(entry.roomCode), entry);
        gathered.emplace(ToUpper(ClaimOf(entry.hostId, entry.roomCode)), entry);
    }
    return gathered;
}

void RoomInfos::Simulate(const std::vector<Entry>& entries) {
    // Replaces the earlier simulation whole, so an empty list ends it.
    simulated = Gather(entries);
    Changed.Raise();
}

bool RoomInfos::Same(const Entries& entries) {
    // An empty answer passes as the same, and so raises nothing.
    return std::ranges::all_of(entries, [](const auto& one) {
        const auto known = rooms.find(one.first);
        const Entry& entry = one.second;
        return known != rooms.end() && known->second.hostName == entry.hostName &&
               known->second.description == entry.description && known->second.hostId == entry.hostId;
    });
}

void RoomInfos::Apply(const std::vector<Entry>& answered) {
    const Entries gathered = Gather(answered);
    if (Same(gathered)) return;
    // Merged, not replaced: rooms that the answer does not mention stay known.
    for (const auto& [code, entry] : gathered) rooms.insert_or_assign(code, entry);
    Changed.Raise();
}

// The state is static and goes away with no object, so a new field has to be reset here too.
void RoomInfos::ResetState() {
    rooms.clear();
    simulated.clear();
    missingTries.clear();
    wanted.clear();
    lastRefresh = lastLook = {};
    Changed.Clear();
}

}  // namespace tovrik
