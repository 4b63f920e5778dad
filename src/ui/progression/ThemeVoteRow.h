// A sound pack of the last game, and what the player thinks of it.
#pragma once
#include <functional>
#include <string>

#include "engine/interface/Widgets.h"
#include "themes/PackFeedback.h"
#include "ui/toolkit/Look.h"

namespace tovrik {

class ThemeVoteRow final : public Component {
public:
    static constexpr float Height = 92;
    static constexpr Colour Idle = Look::Panel::Neutral, LikeOn = Rgb(0x3D9E5C), ReportOn = Rgb(0xD9453D);

    // `name` as its maker wrote it; without a picture its place stays empty.
    void Bind(const std::string& name, const Picture& icon, std::function<void()> like, std::function<void()> report);
    void SetVote(PackFeedback vote) const;  // Fine: neither button is lit

private:
    void Created() override;
    Image* thumbnail = nullptr;
    Label* label = nullptr;
    Button *likeButton = nullptr, *reportButton = nullptr;
};

}  // namespace tovrik
