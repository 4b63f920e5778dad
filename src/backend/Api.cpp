#include "backend/Api.h"

#include <utility>

#include "backend/MobileAccount.h"
#include "core/Deployment.h"
#include "core/session/GameSession.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/World.h"
#include "networking/AuthTicketService.h"

namespace tovrik {

namespace {

constexpr std::string_view Root = "/API/TovrikRazov/API/";
constexpr const char* TicketIdentity = "tovrikparty-link";
constexpr double TicketSeconds = 10;
constexpr std::size_t LongestAnswer = std::size_t(8) << 20;

struct AbortWhenAbandoned {
    HttpExchange exchange;
    ~AbortWhenAbandoned() { exchange.Abort(); }
};

std::string NameOf(ApiSender sender) {
    if (sender == ApiSender::Anybody || (sender == ApiSender::KnownPlayer && !HasPlayerIdentity())) return {};
    return LocalPlayerId();
}

}  // namespace

std::string LocalPlayerId() { return GameSession::Exists() ? GameSession::Instance()->LocalPlayerId() : std::string(); }
bool HasPlayerIdentity() { return GameSession::Exists() && GameSession::Instance()->HasPlatformIdentity(); }
const char* Flag(bool value) { return value ? "1" : "0"; }

ApiAnswer ApiAnswer::Late() {
    ApiAnswer answer;
    answer.isLate = true;
    answer.error = "the account has changed meanwhile";
    return answer;
}

std::optional<Json> ApiAnswer::ReadBody(std::string* unreadable) const {
    if (IsBlank(body)) return std::nullopt;
    std::optional<Json> json = Json::Parse(body, unreadable);
    if (json && json->kind == Json::Kind::Null) return std::nullopt;
    return json;
}

void ApiAnswer::LogProblem(std::string_view words, std::string_view problem) {
    Log::Info(std::string(words) + std::string(problem));
}

Routine<std::string> AskForTicket() {
    if (!AuthTicketServices::Available()) co_return std::string();
    const Request<std::string> ticket;
    AuthTicketServices::RequestTicket(TicketIdentity, [ticket](const std::string& text) { ticket.Complete(text); });
    const double deadline = world->realTime + TicketSeconds;
    co_await Until([ticket, deadline] { return ticket.IsDone() || world->realTime >= deadline; });
    if (!ticket.IsDone()) co_return std::string();
    co_return co_await ticket;
}

Routine<ApiAnswer> CallApi(ApiRequest request) {
    ApiAnswer answer;
    const std::string& base = Deployment::Current().backendBaseUrl;
    if (base.empty()) {
        co_await NextFrame();
        answer.error = "no backend is set";
        co_return answer;
    }
    HttpRequest http{.url = base + std::string(Root) + request.operation,
                     .form = std::move(request.form),
                     .file = std::move(request.file),
                     .timeoutSeconds = request.timeoutSeconds,
                     .carriesCredential = true,
                     .maxBytes = LongestAnswer};
    const bool isOwn = request.sender != ApiSender::Anybody;
    const std::string player = NameOf(request.sender);
    std::string credential;
    if (isOwn) {
        if (!http.form) http.form.emplace();
        http.form->emplace_back(request.playerField, player);
        if (!player.empty() && player == MobileAccount::Id()) credential = MobileAccount::Token();
        const bool hasToken = !credential.empty();
        if (!hasToken && HasPlayerIdentity()) credential = co_await AskForTicket();
        if (!credential.empty()) http.form->emplace_back(hasToken ? "accountToken" : "ticket", credential);
    }
    const AbortWhenAbandoned sent{Http::Send(std::move(http))};
    static_cast<HttpOutcome&>(answer) = co_await sent.exchange.Outcome();
    if (player != NameOf(request.sender)) {
        answer = ApiAnswer::Late();
    } else if (!credential.empty()) {
        // Bodies may be logged, and a script that breaks may print what it was sent.
        answer.body = ReplaceAll(std::move(answer.body), credential, "***");
    }
    co_return answer;
}

Routine<> CallApi(ApiRequest request, std::function<void(const ApiAnswer&)> done) {
    const ApiAnswer answer = co_await CallApi(std::move(request));
    done(answer);
}

}  // namespace tovrik
