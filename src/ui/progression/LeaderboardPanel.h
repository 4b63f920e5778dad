// The season's best, in the world or in the player's country. Each line opens the player's card; one's own place stands
// above them all.
#pragma once
#include <vector>

#include "engine/scene/Newest.h"
#include "ui/progression/LeaderboardLayout.h"
#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

class LeaderboardPanel final : public OverlayPanel<LeaderboardPanel> {
public:
    static constexpr int SortingOrder = 29500;
    LeaderboardPanel()
        : OverlayPanel({.order = SortingOrder,
                        .window = LeaderboardLook::Window,
                        .fadeIn = Look::Leave,
                        .closesOnSceneChange = true}) {}
    using OverlayPanel::Show;
    void Select(Leaderboard::Scope chosen);  // while it is open

private:
    struct Line {
        LeaderboardRowUI* row;
        int shown = -1;  // which of the entries
    };
    void Build() override;
    void ShowTexts() override;
    void Opened() override { Select(scope); }
    void ScreenChanged() override { FillRows(); }

    void Fill(const Leaderboard::Page* page);
    void FillRows();  // those in sight
    void SetStatus(const char* key);

    Leaderboard::Scope scope = Leaderboard::Scope::World;  // stays until the next opening
    Newest answers;
    bool isAsking = false;
    std::string ownId;
    std::vector<Leaderboard::Entry> entries;
    std::vector<Line> lines;  // as many as there is room for: those that leave come back at the other end

    LeaderboardLook look{};
};

}  // namespace tovrik
