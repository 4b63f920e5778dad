// Asks the player how a sound pack was, before it is given back.
//
//     PackFeedbackPanel::Ask(pack->FallbackDisplayName(), [](PackFeedback verdict) { ... });
//
// Whoever asked is answered once: with Fine when the player only waves it away, or when another question takes the
// place of this one. Only a game that begins ends it without an answer.
#pragma once
#include <string>

#include "engine/scene/Callback.h"
#include "themes/PackFeedback.h"
#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

class Button;
class Label;

class PackFeedbackPanel final : public OverlayPanel<PackFeedbackPanel> {
public:
    using Answer = Callback<void(PackFeedback)>;
    static constexpr int SortingOrder = 29850;
    PackFeedbackPanel();

    static void Ask(const std::string& packName, Answer answered) {
        if (const Ref<PackFeedbackPanel> panel = Instance()) panel->Show(packName, std::move(answered));
    }
    void Show(const std::string& packName, Answer answer);

private:
    void Build() override;
    void ShowTexts() override;
    void Escaped() override { Tell(PackFeedback::Fine); }
    void Closed() override { answered = {}; }
    void Tell(PackFeedback verdict);

    Label* message = nullptr;
    std::string pack;  // its name, as its maker wrote it
    Answer answered;
};

}  // namespace tovrik
