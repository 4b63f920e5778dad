// Links a Discord account on phones. The player logs in in the system's browser, the backend finishes the login, and
// the game asks it for the outcome when the player comes back.
#pragma once
#include <string>

#include "engine/scene/Component.h"
#include "networking/DiscordService.h"

namespace tovrik {

struct StatusReply;

class DiscordWebLink final : public Component, public IDiscordService {
public:
    static void Install();  // once the first scene has loaded

    bool IsAvailable() const override;  // the player has an account
    bool IsBusy() const override { return isAuthorizing || asking; }
    std::string StatusKey() const override { return statusKey; }
    void Login() override;
    void OpenServer() override;
    void Verify() override;
    void Unlink() override;

    void Refresh();  // asks how the link stands

private:
    void Created() override;
    void Started() override;

    Routine<> Authorize();
    Routine<> AskStatus();
    void ReadStatus(const StatusReply& status);
    void ComeBack();
    void Abandon();
    void Show(const std::string& key);

    std::string statusKey;
    std::string account;  // whose link this is about
    bool isAuthorizing = false, asking = false;
    bool awaitingLogin = false, awaitingJoin = false;  // the player is in the browser: ask on return
};

}  // namespace tovrik
