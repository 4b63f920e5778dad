// One player at the lobby's table: the card below their character. It shows what it is told and decides nothing.
#pragma once
#include "engine/scene/Component.h"
#include "engine/scene/Tween.h"
#include "ui/flow/Seats.h"

namespace tovrik {

class PlayerLobbyRowUI final : public Component {
public:
    static constexpr Colour readyColor{0.45f, 0.95f, 0.60f, 1}, missingColor{1, 0.55f, 0.40f, 1};
    static constexpr float voiceFadeSeconds = 0.12f;  // of a whole fade

    static PlayerLobbyRowUI* Create(Parent roster);
    explicit PlayerLobbyRowUI(const Seat& seat) : seat(seat) {}

    // All but the last two are seen after the next Show.
    void SetLabel(const std::string& text) { look.name = text; }
    void SetLevel(const std::string& text) { look.level = text; }
    void SetLocal(bool isLocal) { look.isLocal = isLocal; }
    void SetHost(bool isHost) { look.isHost = isHost; }
    void SetOnPhone(bool isOnPhone) { look.isOnPhone = isOnPhone; }
    void SetStatus(const std::string& text, bool isReady);
    void SetArmed(bool isArmed) { look.isRemoving = isArmed; }
    void SetRemoveAction(std::function<void()> action) { look.remove = std::move(action); }  // none: no such button
    void SetTeam(TeamSide side, std::function<void()> swap);                                 // likewise
    void Show() { seat.Show(look); }

    void SetVoiceRank(int rank);       // whose voice the bubble follows; -1: nobody's
    void PlayEntry(double delay = 0);  // it pops in

    const Seat seat;

private:
    void Frame() override;

    SeatLook look;
    int voiceRank = -1;
    Ref<Tween> entry;
};

}  // namespace tovrik
