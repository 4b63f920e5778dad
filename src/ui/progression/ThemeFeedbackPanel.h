// After a game: how were the packs that other players have made? One may like or report each. However the panel closes,
// the votes are sent.
#pragma once
#include <string>
#include <vector>

#include "engine/base/SharedPicture.h"
#include "ui/progression/ThemeVoteRow.h"
#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

class ThemeFeedbackPanel final : public OverlayPanel<ThemeFeedbackPanel> {
public:
    static constexpr int SortingOrder = 29840;
    struct Entry {
        std::string itemId, themeId, name, author;  // itemId: in the workshop
        SharedPictureRef icon;                      // may be missing
    };

    ThemeFeedbackPanel();
    static void Ask(std::vector<Entry> entries);
    static void DismissIfOpen() {
        if (IsShown<ThemeFeedbackPanel>()) Instance()->Close();
    }

private:
    void Build() override;
    void Closed() override { Flush(); }

    void Show(std::vector<Entry> packs);
    void BuildRows();
    void Toggle(std::size_t pack, PackFeedback vote);
    void Flush();

    Rect* content = nullptr;
    std::vector<Entry> entries;
    std::vector<PackFeedback> votes;  // Fine: none
    std::vector<ThemeVoteRow*> rows;
};

}  // namespace tovrik
