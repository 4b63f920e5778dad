// What the backend tells of packs, rooms and invitations, as TovrikBackend hands it to its callers.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace tovrik {

struct ThemeStatRow {
    std::string id;  // of the workshop item
    int likes = 0, reports = 0;
    int pinned = 0, hidden = 0, hiddenMobile = 0;  // flags: 0 is off
    template <class F> void Fields(F& f) {
        f("id", id);
        f("likes", likes);
        f("reports", reports);
        f("pinned", pinned);
        f("hidden", hidden);
        f("hiddenMobile", hiddenMobile);
    }
};

struct DailyThemePick {
    std::string day;  // empty when the backend names none
    std::vector<std::string> ids;
};

struct RoomInfoEntry {
    std::string roomCode, hostId, hostName, description;
    bool simulatedFriend = false;
    template <class F> void Fields(F& f) {
        f("roomCode", roomCode);
        f("hostId", hostId);
        f("hostName", hostName);
        f("description", description);
        f("simulatedFriend", simulatedFriend);
    }
};

enum class RoomInfoAnswer : std::uint8_t { Saved = 0, Refused = 1, Unknown = 2 };

struct InviteCodeState {
    bool ok = false;
    std::string code;
    std::string redeemedCode;
    int maxAgeDays = 0;  // an account older than that can't redeem a code; 0 when unknown
};

enum class RedeemResult : std::uint8_t {
    Granted = 0,
    Unknown = 1,
    Used = 2,
    Self = 3,
    Already = 4,
    TooOld = 5,
    SameDevice = 6,
    Unreachable = 7,
};

enum class InviteResult : std::uint8_t { Sent = 0, AlreadyPlayer = 1, Refused = 2, Unreachable = 3 };

}  // namespace tovrik
