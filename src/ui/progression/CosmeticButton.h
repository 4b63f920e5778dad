// The menu's way to one of the pickers: there while the shop is open and the picker has something to choose from, with
// a badge that counts what is new in it.
#pragma once
#include "engine/interface/Widgets.h"

namespace tovrik {

class CosmeticButton : public Component {
protected:
    struct Picker {
        void (*open)();
        bool (*hasChoice)();
        int (*countUnseen)();
        Event<>* seen;  // raised when that may have changed
    };
    CosmeticButton(Button* b, const Picker& p) : button(b), picker(p) {}
    void Created() override;

private:
    void Refresh();
    Button* const button;
    const Picker picker;
};

}  // namespace tovrik
