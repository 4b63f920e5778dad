#include "localization/RtlTextHook.h"

#include <memory>

#include "engine/interface/Label.h"
#include "localization/ArabicText.h"

namespace tovrik {

static Subscription& Listening() {
    static Subscription listening;
    return listening;
}

void RtlTextHook::Install() { Listening() = Label::Changed.On(&RtlTextHook::OnTextChanged); }

void RtlTextHook::ResetState() { Listening() = {}; }

void RtlTextHook::OnTextChanged(Label* label) {
    if (!label->IsRewritten() && ArabicText::ContainsRtl(label->Text())) Equip(label);
}

bool RtlTextHook::Equip(Label* label) {
    if (!label || label->IsRewritten()) return false;
    const auto preprocessor = std::make_shared<Preprocessor>(label);
    label->SetRewriting([preprocessor](const std::string& text) { return preprocessor->PreprocessText(text); },
                        &ArabicText::Order);
    return true;
}

const std::string& RtlTextHook::Preprocessor::PreprocessText(const std::string& text) {
    if (text != source || isRichText != owner->Get().markup) {
        source = text;
        isRichText = owner->Get().markup;
        result = ArabicText::Process(text, isRichText, isRightToLeft);
    }
    Turn(isRightToLeft);
    return result;
}

// Left and right change places with the direction: a screen chooses its alignment for texts that read like English.
void RtlTextHook::Preprocessor::Turn(bool toRightToLeft) const {
    if (owner->Get().rightToLeft == toRightToLeft) return;
    auto edited = owner->Edit();
    edited->rightToLeft = toRightToLeft;
    edited->align.x = 1 - edited->align.x;
}

}  // namespace tovrik
