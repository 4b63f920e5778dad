#include "ui/flow/LobbyRulesPanel.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "gameplay/TableSettings.h"
#include "gameplay/TeamTable.h"
#include "gameplay/VersusRules.h"
#include "localization/Localized.h"

namespace tovrik {

void LobbyRulesPanel::Enabled() {
    On(TableSettings::Changed, [this] { Refresh(); });
    On(Localized::LocaleChanged, [this] { Refresh(); });
}

void LobbyRulesPanel::Initialise(INetworkService* room) {
    network = room;
    const auto follow = [this] {
        // A room that is left forgets them, while they are still seen; and after a change of host another panel is
        // there.
        if (IsAlive() && (network->Rules() || !areKnown)) Refresh();
    };
    rulesChange = network ? network->RulesChanged.On(follow) : Subscription();
    teamsChange = network ? network->TeamsChanged.On(follow) : Subscription();
    Refresh();
}

int LobbyRulesPanel::VersusTarget() const {
    const TeamTable::Sides sides = TeamTable::Count(network ? network->Teams() : std::vector<TeamSide>());
    return VersusRules::TargetFor(std::max(sides.blue, sides.red));
}

std::vector<RuleLook> LobbyRulesPanel::Rules() const {
    using Settings = TableSettings;
    struct Switch {
        const char* title;
        bool TableRules::* isOn;
        const char *on, *off;
        bool (*now)();
        void (*set)(bool);
    };
    constexpr Switch switches[] = {
        {"rules.wheel", &TableRules::wheelEnabled, "rules.with", "rules.without", Settings::WheelEnabled,
         Settings::SetWheelEnabled},
        {"rules.along", &TableRules::soundWhileRecording, "rules.with", "rules.without", Settings::SoundWhileRecording,
         Settings::SetSoundWhileRecording},
        {"rules.order", &TableRules::shuffleOrder, "rules.random", "rules.fixed", Settings::ShuffleOrder,
         Settings::SetShuffleOrder},
        {"rules.halloween", &TableRules::halloweenEnabled, "rules.with", "rules.without", Settings::HalloweenEnabled,
         Settings::SetHalloweenEnabled},
    };
    const bool isHost = IsHost();
    const std::optional<TableRules> rules = isHost ? Settings::Current() : network->Rules();
    std::vector<RuleLook> list;
    if (network && network->RoomMode() == RoomMode::Versus) {
        list.push_back({.title = Localized::Get("rules.objective"),
                        .value = Localized::Format("rules.objectiveValue", VersusTarget(), VersusRules::MaxRounds)});
    } else {
        list.push_back({.title = Localized::Get("rules.rounds"), .value = rules ? ToText(rules->roundCount) : Pending});
        if (isHost)
            list.back().change = [] {
                Settings::SetRoundCount(Settings::Next(Settings::RoundChoices, Settings::RoundCount()));
            };
    }
    for (const Switch& rule : switches) {
        const bool isOn = rules && (*rules).*rule.isOn;
        list.push_back({.title = Localized::Get(rule.title),
                        .value = !rules ? Pending : Localized::Get(isOn ? rule.on : rule.off),
                        .isOff = rules && !isOn && rule.isOn != &TableRules::shuffleOrder});
        if (isHost) list.back().change = [rule] { rule.set(!rule.now()); };
    }
    return list;
}

// Rows stay while only their values change: a finger may lie on one.
void LobbyRulesPanel::Refresh() {
    areKnown = network && network->Rules();
    const std::vector<RuleLook> rules = Rules();
    const std::string title = Localized::Get(IsHost() ? "rules.title" : "rules.title.guest");
    std::string wanted = title;
    for (const RuleLook& rule : rules) wanted += "\n" + rule.title;
    if (wanted != shape) {
        shape = wanted;
        const Ref<Rect> old = shown.card;
        shown = AddRules(old->node->Parent(), title, rules, old->Get().at);
        shown.card->node->SetIndex(old->node->Index());
        old->node->Destroy();
        return;
    }
    for (std::size_t i = 0; i < rules.size(); ++i) shown.ShowValue(i, rules[i].value, rules[i].isOff);
}

}  // namespace tovrik
