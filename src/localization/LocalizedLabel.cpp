#include "localization/LocalizedLabel.h"

#include "engine/interface/Label.h"
#include "engine/scene/Node.h"
#include "localization/Localized.h"

namespace tovrik {

void LocalizedLabel::Enabled() {
    Apply();
    On(Localized::LocaleChanged, [this] { Apply(); });
}

void LocalizedLabel::Apply() {
    if (!text && key.empty()) return;
    if (!label) label = node->Find<Label>();
    if (label) label->SetText(text ? text() : Localized::Get(key));
}

}  // namespace tovrik
