// The rules of the table. The host changes its own stored ones by pressing them; guests read what the host published.
#pragma once
#include "gameplay/TableRules.h"
#include "networking/NetworkService.h"
#include "ui/flow/LobbyLayout.h"

namespace tovrik {

class LobbyRulesPanel final : public Component {
public:
    static constexpr const char* Pending = "...";  // a guest hasn't heard of the rules yet

    explicit LobbyRulesPanel(RulesCard shown) : shown(std::move(shown)) {}
    void Initialise(INetworkService* room);  // none: a table on this device alone, whose host the player is
    void Refresh();
    int VersusTarget() const;  // points

private:
    void Enabled() override;
    bool IsHost() const { return !network || network->IsHost(); }
    std::vector<RuleLook> Rules() const;

    INetworkService* network = nullptr;
    Subscription rulesChange, teamsChange;
    bool areKnown = false;  // the room's, as of the last refresh
    RulesCard shown;
    std::string shape;  // of what is shown: all but the values
};

}  // namespace tovrik
