// Lets every label of the game show right-to-left text properly, so that screens simply set what is to be read. A label
// is taken care of in the frame in which it first shows such a text, before that is painted.
#pragma once
#include <string>

#include "engine/interface/Label.h"

namespace tovrik {

class RtlTextHook {
public:
    static void Install();  // at launch, before the first scene loads
    static void ResetState();

    // False for none, and for a label that something else rewrites already.
    static bool Equip(Label* label);

    // One for each equipped label: gives the letters to draw, and turns the label round when its text does.
    class Preprocessor {
    public:
        explicit Preprocessor(Label* owner) : owner(owner) {}
        const std::string& PreprocessText(const std::string& text);

    private:
        void Turn(bool isRightToLeft) const;

        Ref<Label> owner;
        std::string source, result;  // a text is shaped once, however often its label is drawn anew
        bool isRichText = false, isRightToLeft = false;
    };

private:
    static void OnTextChanged(Label* label);
};

}  // namespace tovrik
