// A player with an account on a running backend, for the tests of all its clients. No test may log the account's token.
//
//     struct WalletTest : BackendFixture {};
//     TEST_F(WalletTest, IsRead) {
//         SignIn("Anna");
//         TovrikTransac::Instance()->RefreshWallet();
//         Settle();
//         ...
//     }
#pragma once
#include <chrono>
#include <ostream>
#include <thread>
#include <vector>

#include "backend/MobileAccount.h"
#include "backend/TovrikBackend.h"
#include "core/Deployment.h"
#include "core/session/GameSession.h"
#include "core/switches/PlayerBan.h"
#include "engine/base/Log.h"
#include "engine/scene/World.h"
#include "engine/web/Http.h"
#include "services/backend/BackendServer.h"
#include "tests/Fixtures.h"

namespace tovrik {

// What can go wrong with an answer, whoever asked.
enum class Trouble : std::uint8_t { TimeOut, Refused, HttpError, EmptyBody, NotJson, WrongTypes, AccountChanged };
inline constexpr Trouble AllTroubles[] = {Trouble::TimeOut,       Trouble::Refused, Trouble::HttpError,
                                          Trouble::EmptyBody,     Trouble::NotJson, Trouble::WrongTypes,
                                          Trouble::AccountChanged};

inline std::ostream& operator<<(std::ostream& out, Trouble trouble) {
    static constexpr const char* names[] = {"time-out", "refused",     "HTTP error",     "empty body",
                                            "not JSON", "wrong types", "account changed"};
    return out << names[static_cast<std::size_t>(trouble)];
}

class BackendFixture : public CleanProcess {
protected:
    BackendFixture() {
        TovrikBackend::ResetConnectionState();
        EXPECT_TRUE(server.Start());
        Deployment::SetForTests({.backendBaseUrl = server.Url()});
    }
    ~BackendFixture() override {
        for (const std::string& token : tokens) EXPECT_FALSE(log.Has(token)) << "a token was logged";
    }

    // The player of this device from now on. A new handle makes a new account.
    BackendAccount SignIn(const std::string& handle, BackendPlayer player = {}) {
        player.handle = handle;
        const BackendAccount account = server.AddAccount(player);
        tokens.push_back(account.token);
        MobileAccount::Store(account.id, handle, account.token);
        GameSession::Instance()->ApplyPlatformIdentity(account.id, handle, player.country);
        return account;
    }

    BackendAccount SignInAnew(BackendPlayer player = {}) {
        return SignIn("Player" + std::to_string(tokens.size()), std::move(player));
    }

    void Frame(double seconds = 0.016) {
        w.Update(seconds);
        w.EndFrame();
    }
    template <class F> void FramesUntil(F condition) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition() && std::chrono::steady_clock::now() < end) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Frame();
        }
        ASSERT_TRUE(condition());
    }
    // Until every request has been answered and the answer dealt with.
    void Settle() {
        for (int quiet = 0; quiet < 3; ++quiet) {
            Frame();
            if (Http::Running() == 0) continue;
            FramesUntil([] { return Http::Running() == 0; });
            quiet = 0;
        }
    }

    // Asks, and lets the answer of `operation` go wrong this way.
    template <class F> void AskThrough(Trouble trouble, const std::string& operation, F ask) {
        if (trouble == Trouble::TimeOut) AnswerHere(operation, {.isTimeout = true, .error = "Timeout was reached"});
        if (trouble == Trouble::Refused) AnswerHere(operation, {.error = "Couldn't connect to server"});
        if (trouble == Trouble::HttpError)
            server.Inject({.operation = operation, .status = 500, .body = R"({"success":true})"});
        if (trouble == Trouble::EmptyBody) server.Inject({.operation = operation, .body = ""});
        if (trouble == Trouble::NotJson) server.Inject({.operation = operation, .body = "<b>Fatal error</b>"});
        if (trouble == Trouble::WrongTypes) server.Inject({.operation = operation, .wrongTypes = true});
        ask();
        if (trouble == Trouble::AccountChanged) SignInAnew();
        Settle();
        Http::SetResponder({});
        server.ClearFaults();
    }

    std::string Sent(const std::string& operation, const std::string& field) const {
        const auto request = server.LastRequest(operation);
        if (!request) return "(nothing was sent)";
        const auto found = request->fields.find(field);
        return found == request->fields.end() ? "(absent)" : found->second;
    }

    BackendServer server;
    LogCapture log;
    World w;

private:
    static void AnswerHere(const std::string& operation, const HttpOutcome& outcome) {
        Http::SetResponder([=](const HttpRequest& request) -> std::optional<HttpOutcome> {
            if (!request.url.ends_with("/" + operation)) return std::nullopt;
            return outcome;
        });
    }
    std::vector<std::string> tokens;
};

}  // namespace tovrik
