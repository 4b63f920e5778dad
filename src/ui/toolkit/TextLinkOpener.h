// TextLinkOpener: a click on a link in the label of the same node opens its page: <link="terms">...</link>.
#pragma once
#include "engine/interface/Label.h"
#include "engine/interface/Pointer.h"

namespace tovrik {

class TextLinkOpener final : public Part {
public:
    bool CatchesPointer() const override { return true; }
    bool Handles(PointerKind kind) const override { return kind == PointerKind::Click; }
    void Handle(const PointerEvent& event) override;
};

}  // namespace tovrik
