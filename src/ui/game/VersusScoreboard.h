// VersusScoreboard: a bar for each team that grows towards the points to win with. It dims the team that isn't on
// stage.
#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "engine/scene/Tween.h"
#include "gameplay/RoundPhase.h"
#include "ui/toolkit/Look.h"

namespace tovrik {

class VersusScoreboard final : public Component {
public:
    static constexpr Colour BlueTint = Look::BlueTeam, RedTint = Look::RedTeam;
    static constexpr Colour Track = Rgb(0xFFFFFF, 0.1f), TextTint = Look::Panel::Text;

    static constexpr float Enlarged = 1.25f;  // for the eyes of those who hold a phone

    static VersusScoreboard* Create(Rect* parent);  // in its upper left corner

    void SetTarget(int value);          // 0 or less: that of one player a team; shown with the next totals
    void SetTotals(int blue, int red);  // at once
    void AddTo(TeamSide side, int total, float seconds);  // grows to the new total
    void Highlight(TeamSide side);                        // None: both

private:
    struct Team {
        TeamSide side;
        Colour tint;
        Rect* row = nullptr;
        Image* fill = nullptr;
        Label* label = nullptr;
        int shown = 0;  // or being grown to
        Ref<Tween> tween{};
    };
    void Created() override;
    void Build(Team& team) const;
    void Apply(const Team& team, int value) const;

    Team red{.side = TeamSide::Red, .tint = RedTint}, blue{.side = TeamSide::Blue, .tint = BlueTint};
    int target = 0;
};

}  // namespace tovrik
