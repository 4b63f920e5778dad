// One call of the game's HTTP backend: the frame that all its clients share.
//
//     ApiAnswer answer = co_await CallApi({.operation = "DorivProfile.php?action=GetProfile",
//                                          .sender = ApiSender::LocalPlayer});
//     std::string unreadable;
//     if (const auto profile = answer.Read<Profile>(&unreadable)) ...
//
// Calls travel over https, or http to this very machine. Without a BackendBaseUrl every call is answered with a
// connection failure, a frame later. So is a call of a local player who is another one by the time of the answer: what
// the backend says of one account never reaches the next.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Json.h"
#include "engine/scene/Routine.h"
#include "engine/web/Http.h"

namespace tovrik {

enum class ApiSender : std::uint8_t {
    Anybody,      // public data, or a form that carries its own credential
    LocalPlayer,  // a post that also names the local player and carries that player's credential
    KnownPlayer,  // the same, but the name stays empty while the backend doesn't know the player
};

struct ApiRequest {
    std::string operation;  // script and query: "Doriv.php?action=GetGeneral"
    ApiSender sender = ApiSender::Anybody;
    std::optional<FormFields> form{};  // none: a GET, unless the local player sends it
    std::optional<HttpFile> file{};    // makes the post multipart
    double timeoutSeconds = 10;
    std::string playerField = "steamId";  // under which the local player is named
    // That were ever published: the answer may be far longer than others, and has its time while it comes.
    bool listsAllPacks = false;
};

struct ApiAnswer : HttpOutcome {
    bool isLate = false;  // dropped, because the local player has changed
    static ApiAnswer Late();

    // No answer came, or only that of a gateway before the backend: nobody knows whether it has done what it was asked.
    bool IsLost() const;

    // The body as a record. None with a reason when it can't be read, none without one when there is nothing in it.
    template <class T> std::optional<T> Read(std::string* unreadable = nullptr) const {
        Content own;
        const Json* json = Body(unreadable, own);
        if (!json) return std::nullopt;
        T record{};
        if (ReadJson(*json, record)) return record;
        if (unreadable) *unreadable = "not a record";
        return std::nullopt;
    }

    // The same for an answer that may be a failure. What went wrong is logged behind the words for it.
    template <class T> std::optional<T> ReadOrLog(std::string_view notReached, std::string_view notReadable) const {
        std::string unreadable;
        std::optional<T> record = IsSuccess() ? Read<T>(&unreadable) : std::nullopt;
        if (!IsSuccess()) LogProblem(notReached, error);
        if (!unreadable.empty()) LogProblem(notReadable, unreadable);
        return record;
    }

    // What a large body holds: CallApi has a worker read it, so that no frame waits for it.
    struct Content {
        std::optional<Json> json;
        std::string problem;
    };
    std::shared_ptr<const Content> content;  // none: still to be read from the body

private:
    const Json* Body(std::string* unreadable, Content& own) const;  // none when there is nothing in it
    static void LogProblem(std::string_view words, std::string_view problem);
};

// Never fails: whatever goes wrong is in the answer. Stopping the routine ends the exchange.
Routine<ApiAnswer> CallApi(ApiRequest request);
Routine<> CallApi(ApiRequest request, std::function<void(const ApiAnswer&)> done);

// A fresh session ticket, with which desktop platforms vouch for the player. Empty when none is to be had.
Routine<std::string> AskForTicket();

std::string LocalPlayerId();   // empty without a session
bool HasPlayerIdentity();      // the local player is known to the backend
const char* Flag(bool value);  // as forms carry it: "1" or "0"

}  // namespace tovrik
