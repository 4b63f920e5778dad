/*
 * Works out one look from three sources: a forced one beats the server's, and the open Halloween
 * event fills in when the result is empty. Apply, the testing call and the event's changes all end
 * in Resolve, which raises Changed only for a different look.
 */
#include "core/switches/SeasonalSkinChoice.h"

#include "core/switches/HalloweenEvent.h"
#include "core/switches/SwitchText.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace tovrik {

void SeasonalSkinChoice::Install() { halloween = HalloweenEvent::Changed.On(Resolve); }

void SeasonalSkinChoice::Apply(std::string_view raw) {
    atServer = ParseSwitchName(raw);
    Resolve();
}

void SeasonalSkinChoice::Resolve() {
    std::string wished = forced.value_or(atServer);
    // An empty forced name also gives way to the event; only "none" keeps the baseline during it.
    if (wished.empty() && HalloweenEvent::Active())
        wished = Halloween;
    else if (wished == None)
        wished.clear();
    if (wished == active) return;
    active = std::move(wished);
    Log::Info("[Skin] Habillage de l'interface : " + (active.empty() ? "baseline" : "'" + active + "'") + ".");
    Changed.Raise();
}

void SeasonalSkinChoice::ForceForTesting(std::optional<std::string_view> id) {
    forced.reset();
    if (id) forced = ToLower(Trim(*id));
    Resolve();
}

void SeasonalSkinChoice::ResetState() {
    atServer.clear();
    active.clear();
    forced.reset();
    halloween.End();
    Changed.Clear();
}

}  // namespace tovrik
