// Above the pack creator: the player chooses a pack or a picture from a list. It closes with the choice.
//     CreatorPicker::Open({.title = ..., .first = {{"New pack", ...}}, .list = {...}, .nothing = "None yet"});
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/interface/Pictures.h"
#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

class Label;
class Rect;

struct CreatorChoice {
    std::string text;  // drawn as it is
    std::function<void()> choose;
    Colour back = Look::Panel::Neutral, fore = Look::Panel::Text;
    Picture picture{};  // before the text; without a size: none
};

struct CreatorChoices {
    std::string title;
    Vec2 size{680, 600};
    std::vector<CreatorChoice> first, list;  // `first` stays where it is, the list scrolls
    std::string nothing;                     // instead of an empty list
};

class CreatorPicker final : public OverlayPanel<CreatorPicker> {
public:
    static constexpr int SortingOrder = 1000;  // over the creator, below the dialogs

    CreatorPicker()
        : OverlayPanel({.order = SortingOrder, .window = {680, 600}, .fadeIn = 0.16, .closesOnSceneChange = true}) {}
    static void Open(CreatorChoices choices);

private:
    void Build() override;
    void ShowTexts() override;
    void Closed() override { shown = {}; }
    void AddChoice(Rect* to, const CreatorChoice& choice);

    CreatorChoices shown;
    Rect *window = nullptr, *first = nullptr, *list = nullptr;
    Label* title = nullptr;
};

}  // namespace tovrik
