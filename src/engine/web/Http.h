// The HTTP client. Exchanges run on a thread of their own; outcomes are delivered at the start of a frame, in the order
// in which they arrived.
//
//     HttpExchange exchange = Http::Send({.url = url, .form = FormFields{{"steamId", id}}, .timeoutSeconds = 10});
//     HttpOutcome outcome = co_await exchange.Outcome();
//
// Only http and https are spoken, redirects included. A form follows only those that keep it (307, 308) and stay with
// the same origin; any other is a connection failure.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/Files.h"
#include "engine/scene/Callback.h"
#include "engine/scene/Objects.h"

namespace tovrik {

using FormFields = std::vector<std::pair<std::string, std::string>>;

struct HttpFile {
    std::string field, fileName, mediaType;
    ByteList bytes;
};

struct HttpRequest {
    std::string url{};
    std::optional<FormFields> form{};              // none: a GET; an empty form is still a post
    std::optional<HttpFile> file{};                // makes the post multipart
    bool isRepeatable = false;                     // a form that does no harm when it reaches the server twice
    double timeoutSeconds = 30;                    // over the whole exchange; 0: none
    double silenceSeconds = 20;                    // of a download, or without a timeout; then it is given up
    double keptPatienceSeconds = 5;                // later, with this connection, if nothing gets through on it
    bool carriesCredential = false;                // then https only, loopback excepted
    Path download{};                               // the body goes here, not into the outcome; removed on failure
    std::size_t maxBytes = std::size_t(64) << 20;  // of a body kept in memory; a larger one is a body failure
    std::uint64_t maxDownloadBytes = std::uint64_t(2) << 30;  // likewise, of one that goes to a file
};

struct HttpOutcome {
    enum class Kind : std::uint8_t {
        Success,
        ConnectionFailure,  // no answer: refused, unreachable, not allowed, timed out
        HttpError,          // an answer with a status of 400 or above; its body is kept
        BodyFailure,        // the answer broke off, or could not be stored
    };
    Kind kind = Kind::ConnectionFailure;
    bool isTimeout = false;
    int status = 0;
    std::string body;
    std::string error;  // for the log; never holds form values
    std::string mediaType;

    bool IsSuccess() const { return kind == Kind::Success; }
};

class HttpExchange {
public:
    HttpExchange() = default;
    const Request<HttpOutcome>& Outcome() const { return answer; }  // co_await it, once
    float Progress() const;                                         // of the transfer, 0 to 1
    void Abort();  // the outcome is a connection failure, a frame later at the earliest

private:
    friend class Http;
    std::shared_ptr<struct TransferState> state;
    Request<HttpOutcome> answer;
};

// Held by a routine that awaits the exchange: stopping the routine ends it.
struct AbortWhenAbandoned {
    HttpExchange exchange;
    ~AbortWhenAbandoned() { exchange.Abort(); }
};

class Http {
public:
    static HttpExchange Send(HttpRequest request, Callback<void(const HttpOutcome&)> done = {});

    static int Running();  // requests whose outcome hasn't been delivered yet

    static void Deliver();  // called by the frame
    static void JoinAll();  // aborts what runs and ends the thread; Send starts it anew
    static void Reset();    // as a new process finds it

    // Tests answer requests themselves: return an outcome, or none to let the request through. It is delivered like any
    // other; the body of a successful download is written to its file.
    using Responder = std::function<std::optional<HttpOutcome>(const HttpRequest&)>;
    static void SetResponder(Responder responder);
};

// application/x-www-form-urlencoded: a space is "+".
std::string EscapeForm(std::string_view text);
// RFC 3986: everything but letters, digits and -._~ as %XX.
std::string EscapeUri(std::string_view text);
bool IsWebAddress(std::string_view url);     // absolute http or https, no user name in it
bool IsSecureAddress(std::string_view url);  // https, or http to this very machine

}  // namespace tovrik
