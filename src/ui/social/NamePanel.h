// NamePanel: the player chooses the name that the others see.
#pragma once
#include <string>
#include <string_view>

#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

class Button;
class InputField;
class Label;

class NamePanel final : public OverlayPanel<NamePanel> {
public:
    static constexpr int SortingOrder = 29700, MinLength = 3, MaxLength = 15;  // in UTF-16 units
    NamePanel() : OverlayPanel({.order = SortingOrder, .window = {760, 540}}) {}
    using OverlayPanel::Show;

    static std::string Clean(std::string_view typed);  // single spaces, and none around it
    static bool Allowed(std::string_view name);        // letters and numbers of any script, spaces and underscores

private:
    void Build() override;
    void Opened() override;
    void Save();
    void SetSending(bool isSending);
    void Tell(const std::string& key);  // empty: nothing
    void Refuse(const std::string& reason);

    InputField* field = nullptr;
    Label* status = nullptr;
    Button* saveButton = nullptr;
    bool sending = false;
};

}  // namespace tovrik
