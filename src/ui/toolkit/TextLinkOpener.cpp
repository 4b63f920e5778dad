#include "ui/toolkit/TextLinkOpener.h"

#include "core/native/WebPage.h"
#include "core/session/LegalLinks.h"
#include "engine/base/Log.h"

namespace tovrik {

void TextLinkOpener::Handle(const PointerEvent& event) {
    auto* label = node->Find<Label>();
    const std::string id = label ? label->LinkAt(event.at) : "";
    if (id.empty()) return;
    const std::string url = LegalLinks::UrlFor(id);
    if (url.empty())
        Log::Warning("[Legal] Lien '" + id + "' inconnu : rien a ouvrir. Verifier la balise dans la traduction.");
    else
        WebPage::Open(url);
}

}  // namespace tovrik
