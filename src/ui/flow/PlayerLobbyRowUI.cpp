#include "ui/flow/PlayerLobbyRowUI.h"

#include <algorithm>

#include "engine/interface/RectTweens.h"
#include "engine/scene/World.h"
#include "networking/VoiceServices.h"
#include "ui/toolkit/Look.h"

namespace tovrik {

PlayerLobbyRowUI* PlayerLobbyRowUI::Create(Parent roster) {
    const Seat seat = AddSeat(roster, {});
    return seat.card->node->Add<PlayerLobbyRowUI>(seat);
}

void PlayerLobbyRowUI::SetStatus(const std::string& text, bool isReady) {
    look.status = text;
    look.isStatusLong = !isReady;  // it names what is missing
    look.statusColour = isReady ? readyColor : missingColor;
}

void PlayerLobbyRowUI::SetTeam(TeamSide side, std::function<void()> swap) {
    look.team = side;
    look.swap = side == TeamSide::None ? nullptr : std::move(swap);
}

void PlayerLobbyRowUI::SetVoiceRank(int rank) {
    if (rank == voiceRank) return;
    voiceRank = rank;
    seat.voice->SetAlpha(0);
}

void PlayerLobbyRowUI::PlayEntry(double delay) {
    constexpr float from = 0.6f;
    if (entry) entry->Kill();
    seat.card->Edit()->at.scale = {from, from};
    entry =
        ScaleTo(seat.card, 1,
                {.seconds = Look::Appear, .ease = Ease::OutBack, .delay = delay, .realTime = true, .overshoot = 2.2f});
}

void PlayerLobbyRowUI::Frame() {
    if (voiceRank < 0) return;
    const IVoiceChat* chat = VoiceServices::Current();
    const float wanted = chat && chat->IsSpeaking(voiceRank) ? 1 : 0, now = seat.voice->Get().alpha;
    if (now == wanted) return;
    const float step = static_cast<float>(world->delta) / voiceFadeSeconds;
    seat.voice->SetAlpha(wanted > now ? std::min(now + step, wanted) : std::max(now - step, wanted));
}

}  // namespace tovrik
