// PlayerCardsFan: the cards of all players who are there, held like a hand of cards; in a game between teams one for
// each team. They leave while the camera looks at one player.
#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "gameplay/GameState.h"
#include "ui/game/CardItemUI.h"
#include "ui/toolkit/Look.h"

namespace tovrik {

class StageCameraDirector;

struct PlayerCardsFanSettings {
    std::function<CardItemUI*(Parent parent, const std::string& name)> cardTemplate{};
    std::vector<Colour> palette{Look::Cherry, Look::Sun, Look::Lime, Look::Sky, Look::Candy, Look::Grape};
    float spacing = 110;  // between neighbours
    float fanAngle = 16;  // between the outermost
    float arcDrop = 12;   // how far cards sink, by the square of their steps from the middle
    float entrySeconds = 0.45f, entryStagger = 0.07f, entryDrop = 160;
    Ref<StageCameraDirector> cameraDirector{};  // none: the scene's
    std::vector<RoundPhase> hiddenPhases{RoundPhase::Reveal};
    float toggleSeconds = 0.3f;
    float hideOffset = 220;  // up from its place
};

class PlayerCardsFan final : public Component {
public:
    static constexpr Colour BlueTint = Look::BlueTeam, RedTint = Look::RedTeam;
    explicit PlayerCardsFan(PlayerCardsFanSettings s) : settings(std::move(s)) {}

private:
    using PlayerList = std::vector<TovrikPlayerRef>;
    void Created() override;
    void Frame() override;
    static const GameState* State();
    static std::uint32_t Signature(const GameState* game);  // another one when other cards are needed
    void Rebuild(const GameState* game);
    void BuildTeamCards(const GameState& game);
    void BuildPlayerCards(const PlayerList& players);
    void Layout();
    void ApplyVisibility(const GameState* game);
    void AnimateVisibility(bool show, bool instant);
    Colour ColorFor(int avatarIndex) const;

    PlayerCardsFanSettings settings;
    std::vector<CardItemUI*> cards;  // children
    std::optional<std::uint32_t> builtRoster;
    std::optional<bool> visible;
    Vec2 shownPosition;
    Ref<Tween> visibilityTween;
};

}  // namespace tovrik
