#include "backend/DiscordWebLink.h"

#include <algorithm>

#include "backend/Api.h"
#include "backend/DiscordReward.h"
#include "backend/MobileAccount.h"
#include "backend/TokenMask.h"
#include "backend/TovrikBackend.h"
#include "core/native/WebPage.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Application.h"
#include "engine/scene/World.h"

namespace tovrik {

namespace {

constexpr double TimeoutSeconds = 15;
constexpr std::size_t LongestExcerpt = 200;

struct StartReply {
    bool success = false;
    std::string reason, url;
    template <class F> void Fields(F& f) {
        f("success", success);
        f("reason", reason);
        f("url", url);
    }
};

ApiRequest AccountRequest(const std::string& action) {
    return {.operation = "DorivDiscordOAuth.php?action=" + action,
            .sender = ApiSender::LocalPlayer,
            .timeoutSeconds = TimeoutSeconds};
}

}  // namespace

struct StatusReply {
    bool success = false, linked = false, member = false;
    std::string reason, discordUserId, discordName;
    template <class F> void Fields(F& f) {
        f("success", success);
        f("reason", reason);
        f("linked", linked);
        f("discordUserId", discordUserId);
        f("discordName", discordName);
        f("member", member);
    }
};

void DiscordWebLink::Install() {
    Node* home = world->scene->AddChild("[DiscordWeb]");
    home->SurviveSceneChange();
    DiscordServices::Set(home->Add<DiscordWebLink>());
}

bool DiscordWebLink::IsAvailable() const { return MobileAccount::HasCredentials(); }

void DiscordWebLink::Created() {
    account = MobileAccount::Id();
    OnUntilDestroyed(Application::FocusChanged, [this](bool hasFocus) {
        if (hasFocus) ComeBack();
    });
    OnUntilDestroyed(Application::PauseChanged, [this](bool isPaused) {
        if (!isPaused) ComeBack();
    });
    // Deleted, or another one: what was asked for the old account says nothing of the next.
    OnUntilDestroyed(MobileAccount::Changed, [this] {
        if (account == MobileAccount::Id()) return;
        account = MobileAccount::Id();
        Abandon();
        Show("");
    });
}

void DiscordWebLink::Started() {
    Log::Info(Format("[Discord] Liaison web installee (mobile). Disponible : {0}.", IsAvailable()));
    if (DiscordReward::LoggedIn() && !DiscordReward::JoinedServer()) Refresh();
}

void DiscordWebLink::Login() {
    if (DiscordReward::LoggedIn() || IsBusy()) return;
    if (!IsAvailable()) {
        Show("discord.unavailable");
        return;
    }
    isAuthorizing = true;
    Show("discord.authorizing");
    Start(Authorize());
}

void DiscordWebLink::OpenServer() {
    if (!DiscordReward::LoggedIn()) {
        Show("discord.loginFirst");
        return;
    }
    if (!WebPage::Open(DiscordInvite::Url())) {
        Log::Warning("[Discord] L'adresse du serveur Discord n'a pas pu etre ouverte.");
        Show("discord.notOpened");
        return;
    }
    awaitingJoin = true;
    Show("discord.joinThenReturn");
}

void DiscordWebLink::Verify() {
    if (!DiscordReward::JoinedServer()) Refresh();
}

void DiscordWebLink::Unlink() {
    Abandon();
    DiscordReward::Unlink();
    Show("");
}

void DiscordWebLink::Refresh() {
    if (asking || !IsAvailable()) return;
    asking = true;
    Show("discord.checking");
    Start(AskStatus());
}

// An address that was refused holds the one-time key of the login.
static std::string WithoutKey(std::string answer) {
    constexpr std::string_view name = "state=";
    if (const std::size_t at = answer.find(name); at != std::string::npos) {
        const std::size_t from = at + name.size(), end = std::min(answer.find_first_of("&\"\\#", from), answer.size());
        answer.replace(from, end - from, "...");
    }
    return answer;
}

Routine<> DiscordWebLink::Authorize() {
    const ApiAnswer answer = co_await CallApi(AccountRequest("Start"));
    isAuthorizing = false;
    const auto reply = answer.IsSuccess() ? answer.Read<StartReply>() : std::nullopt;
    if (reply && reply->success && WebPage::OpenSecret(reply->url)) {
        awaitingLogin = true;
        Show("discord.authorizeThenReturn");
        co_return;
    }
    Log::Warning("[Discord] Adresse d'autorisation refusee : " + (reply ? reply->reason : answer.error) +
                 " (corps : '" + TovrikBackend::Truncate(WithoutKey(MaskToken(answer.body)), LongestExcerpt) + "').");
    Show(reply && reply->reason == "not_configured" ? "discord.unavailable" : "discord.loginFailed");
}

Routine<> DiscordWebLink::AskStatus() {
    const ApiAnswer answer = co_await CallApi(AccountRequest("Status"));
    asking = false;
    const auto status = answer.IsSuccess() ? answer.Read<StatusReply>() : std::nullopt;
    if (status && status->success) {
        ReadStatus(*status);
        co_return;
    }
    Log::Info("[Discord] Etat de liaison non lu : " + (status ? status->reason : answer.error) + ".");
    Show(DiscordReward::LoggedIn() ? "discord.notYet" : "discord.loginFailed");
}

void DiscordWebLink::ReadStatus(const StatusReply& status) {
    if (!status.linked || IsBlank(status.discordUserId)) {
        Show(awaitingLogin ? "discord.authorizeThenReturn" : "");
        return;
    }
    awaitingLogin = false;
    if (DiscordReward::LoggedIn() && DiscordReward::UserId() != status.discordUserId) DiscordReward::Unlink();
    Log::Info("[Discord] Compte lie (web) : " + status.discordName + " (" + status.discordUserId + "), " +
              Format("membre : {0}.", status.member));
    DiscordReward::MarkLoggedIn(status.discordUserId, status.discordName);
    if (!status.member) {
        Show(awaitingJoin ? "discord.notYet" : "discord.joinThenReturn");
        return;
    }
    awaitingJoin = false;
    DiscordReward::MarkJoined();
    Show("discord.done");
}

// Focus and resume often come together; the second finds the question already asked.
void DiscordWebLink::ComeBack() {
    if (awaitingLogin || (awaitingJoin && !DiscordReward::JoinedServer())) Refresh();
}

// Ends what runs, so that no answer of before can bring the old link back.
void DiscordWebLink::Abandon() {
    StopAll();
    isAuthorizing = asking = awaitingLogin = awaitingJoin = false;
}

void DiscordWebLink::Show(const std::string& key) {
    statusKey = key;
    StateChanged.Raise();
}

}  // namespace tovrik
