#include "themes/ImportReport.h"

#include "audio/AudioFileLoader.h"
#include "engine/base/Format.h"

namespace tovrik {

void ImportReport::Refuse(const std::string& why) {
    ++refused;
    if (reason.empty()) reason = why;
}

std::string ImportReport::Text() const {
    std::string rest =
        refused == 0 ? "" : Format(" {0} refuse(s)", refused) + (reason.empty() ? "" : " : " + reason) + ".";
    if (!notice.empty()) rest += " " + notice;
    if (!HasAnyNew() && known == 0)
        return "Rien de lisible : sons en " + AudioFileLoader::ExtensionsLabel() + ", images en PNG ou JPG." + rest;
    const std::string skipped = known == 0 ? "" : Format(" ({0} son(s) deja la, ignores)", known);
    if (!HasAnyNew()) return "Rien de nouveau" + skipped + "." + rest;
    std::string added = sounds == 0 ? "" : Format("{0} son(s)", sounds);
    if (pictures > 0) added += (added.empty() ? "" : " et ") + Format("{0} image(s)", pictures);
    return added + " importes." + skipped + rest;
}

}  // namespace tovrik
