/*
 * Numbers the requests, remembers who awaits them and hands the outcomes over in Deliver. An
 * outcome comes from the responder, if it gives one, or from the Transfers thread. Both kinds wait
 * for Deliver, so no callback runs inside Send. The desk has no lock, so these calls belong on the
 * main thread.
 */
#include "engine/web/Http.h"

#include <algorithm>
#include <map>
#include <utility>

#include "engine/web/Transfers.h"

namespace tovrik {

namespace {

struct Recipient {
    Request<HttpOutcome> answer;
    Callback<void(const HttpOutcome&)> done;
};

// The main thread's side of all exchanges.
struct Desk {
    std::uint64_t lastNumber = 0;
    std::map<std::uint64_t, Recipient> recipients;
    std::vector<ArrivedOutcome> answeredHere;  // by the responder
    std::unique_ptr<Transfers> transfers;      // none until something is sent
    Http::Responder responder;
};
Desk desk;

void Give(ArrivedOutcome arrived) {
    // Taken out before the callback runs, so Running no longer counts it there and the callback
    // may send again. An outcome whose number isn't known is dropped.
    auto found = desk.recipients.extract(arrived.number);
    if (found.empty()) return;
    Recipient& recipient = found.mapped();
    recipient.done(arrived.outcome);
    recipient.answer.Complete(std::move(arrived.outcome));
}

}  // namespace

float HttpExchange::Progress() const { return state ? state->progress.load() : 0; }

void HttpExchange::Abort() {
    if (!state || answer.IsDone()) return;
    state->isAborted = true;
    if (desk.transfers) desk.transfers->Wake();
}

HttpExchange Http::Send(HttpRequest request, Callback<void(const HttpOutcome&)> done) {
    HttpExchange exchange;
    exchange.state = std::make_shared<TransferState>();
    std::uint64_t number = ++desk.lastNumber;
    desk.recipients[number] = {exchange.answer, std::move(done)};

    if (desk.responder) {
        if (auto outcome = desk.responder(request)) {
            if (outcome->IsSuccess() && !request.download.empty()) {
                if (!Files::Replace(request.download, outcome->body)) outcome->kind = HttpOutcome::Kind::BodyFailure;
                outcome->body.clear();
            }
            if (outcome->IsSuccess()) exchange.state->progress = 1;
            desk.answeredHere.push_back({number, *std::move(outcome)});
            return exchange;
        }
    }
    if (!desk.transfers) desk.transfers = std::make_unique<Transfers>();
    desk.transfers->Start(number, std::move(request), exchange.state);
    return exchange;
}

int Http::Running() { return static_cast<int>(desk.recipients.size()); }

void Http::Deliver() {
    // The list is emptied first, because a callback may call Send and the responder then adds to
    // it; that outcome waits for the next Deliver.
    for (auto& arrived : std::exchange(desk.answeredHere, {})) Give(std::move(arrived));
    if (!desk.transfers) return;
    for (auto& arrived : desk.transfers->TakeArrived()) Give(std::move(arrived));
}

void Http::JoinAll() {
    if (!desk.transfers) return;
    // Outcomes taken here are kept. Once the thread has ended, a recipient without one is given an
    // abort, and both wait for the next Deliver.
    for (auto& arrived : desk.transfers->TakeArrived()) desk.answeredHere.push_back(std::move(arrived));
    desk.transfers.reset();
    for (auto& [number, recipient] : desk.recipients) {
        bool isAnswered = std::ranges::any_of(desk.answeredHere, [&](auto& a) { return a.number == number; });
        if (!isAnswered) desk.answeredHere.push_back({number, {.error = "aborted"}});
    }
}

void Http::Reset() {
    JoinAll();
    desk = {};
}

void Http::SetResponder(Responder responder) { desk.responder = std::move(responder); }

}  // namespace tovrik
