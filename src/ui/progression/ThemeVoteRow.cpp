#include "ui/progression/ThemeVoteRow.h"

#include "engine/interface/Layout.h"
#include "engine/interface/Shapes.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

void ThemeVoteRow::Created() {
    node->rect->Edit()->minimum.height = Height;
    node->rect->Also<Image>({.picture = Shapes::RoundedBox(18), .tint = Look::Panel::Inset, .catchesPointer = false});
    node->rect->Also<Row>({.padding = {14, 14, 10, 10}, .spacing = 14, .align = Align::Left});
    Rect* frame = AddRect(
        node, "Cover",
        {.at = {.sizeDelta = {72, 72}}, .minimum = {72, 72}, .preferred = {72, 72}, .clips = true, .clipRadius = 14});
    thumbnail = Add<Image>(frame, "Picture", {.aspect = Aspect::Keep, .catchesPointer = false}, {.at = Fill()});
    label = CreatorUi::NewName("Name", node, "", 26, Look::Panel::Text, 0);
    label->rect->Edit()->flexible = {.width = 1};
    const auto add = [this](const char* caption) {
        return Kit::Localise(Kit::AddPanelButton(node, {.text = caption, .back = Idle, .letters = 24},
                                                 {.minimum = {176, 72}, .preferred = {176, 72}}));
    };
    likeButton = add("feedback.like");
    reportButton = add("feedback.report");
}

void ThemeVoteRow::Bind(const std::string& name, const Picture& icon, std::function<void()> like,
                        std::function<void()> report) {
    label->SetText(name);
    thumbnail->Edit()->picture = icon;
    thumbnail->SetEnabled(icon.size.x > 0);
    likeButton->SetClick(std::move(like));
    reportButton->SetClick(std::move(report));
    SetVote(PackFeedback::Fine);
}

void ThemeVoteRow::SetVote(PackFeedback vote) const {
    CreatorUi::SetBack(likeButton, vote == PackFeedback::Liked ? LikeOn : Idle);
    CreatorUi::SetBack(reportButton, vote == PackFeedback::Problem ? ReportOn : Idle);
}

}  // namespace tovrik
