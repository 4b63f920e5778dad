#include "ui/progression/SkinUnlockOffer.h"

#include "core/choices/SkinCatalog.h"
#include "localization/Localized.h"
#include "ui/progression/SeasonPassPanel.h"
#include "ui/social/DiscordPanel.h"
#include "ui/social/InviteCodePanel.h"

namespace tovrik {

static bool IsInSeasonPass(const SkinCatalog& skins, int skin) {
    return skins.RequiresInventoryAt(skin) && SeasonPassPanel::Available();
}

std::string SkinLockLabel::For(const SkinCatalog* skins, int skin) {
    if (!skins || skins->IsUnlocked(skin)) return {};
    if (skins->RequiresInventoryAt(skin)) return Localized::Get("menu.skinInventory");
    if (skins->RequiresReferralAt(skin)) return Localized::Get("menu.skinReferral");
    if (skins->RequiresDiscordAt(skin)) return Localized::Get("menu.skinDiscord");
    return Localized::Format("menu.skinLocked", skins->UnlockLevelAt(skin));
}

bool SkinUnlockOffer::Exists(const SkinCatalog* skins, int skin) {
    return skins && !skins->IsUnlocked(skin) &&
           (skins->RequiresDiscordAt(skin) || skins->RequiresReferralAt(skin) || IsInSeasonPass(*skins, skin));
}

// A skin that has several keys is advertised with the season pass, but opened by the way that costs nothing.
std::string SkinUnlockOffer::Label(const SkinCatalog* skins, int skin) {
    if (!Exists(skins, skin)) return {};
    return Localized::Get(IsInSeasonPass(*skins, skin)      ? "menu.skinInventoryAction"
                          : skins->RequiresReferralAt(skin) ? "referral.send"
                                                            : "menu.skinDiscordAction");
}

bool SkinUnlockOffer::Run(const SkinCatalog* skins, int skin) {
    if (!skins) return false;
    if (skins->RequiresReferralAt(skin))
        InviteCodePanel::OpenReferral();
    else if (skins->RequiresDiscordAt(skin))
        DiscordPanel::Open();
    else if (IsInSeasonPass(*skins, skin))
        SeasonPassPanel::Show();
    else
        return false;
    return true;
}

}  // namespace tovrik
