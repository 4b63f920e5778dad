// The RokiBucks that the winner of this room gets. Pressed, it explains them; without a prize nobody sees it.
#pragma once
#include "ui/flow/LobbyLayout.h"

namespace tovrik {

class LobbyPrizeBadge final : public Component {
public:
    static constexpr double refreshSeconds = 1,
                            SearchSeconds = 60;  // it looks for a prize that long, while none is known

    explicit LobbyPrizeBadge(const RoomTicket& ticket) : ticket(ticket) {}
    static int CurrentAmount();

private:
    void Created() override;
    void Started() override;
    void Refresh();
    Routine<> Tick();
    void Explain() const;

    const RoomTicket ticket;
    int shown = -1;  // -1: nothing has been looked at yet
};

}  // namespace tovrik
