#include "backend/TovrikBackend.h"

#include "backend/PrizeAccess.h"
#include "core/switches/AuthTicketPolicy.h"
#include "core/switches/BrowserTabs.h"
#include "core/switches/Crossplay.h"
#include "core/switches/HalloweenEvent.h"
#include "core/switches/Maintenance.h"
#include "core/switches/MetaFeatures.h"
#include "core/switches/ModeChoice.h"
#include "core/switches/RequiredVersion.h"
#include "core/switches/SeasonalSkinChoice.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/AppPlatform.h"
#include "scoring/ContentCheck.h"
#include "themes/VoicyFeature.h"

namespace tovrik {

namespace {

struct GeneralSettings {
    std::string popupType, popupTypeOld, popupTypeMobile, popupTypeMobileOld;
    template <class F> void Fields(F& f) {
        f("popupType", popupType);
        f("popup_type", popupTypeOld);
        f("popupTypeMobile", popupTypeMobile);
        f("popup_type_mobile", popupTypeMobileOld);
    }
    const std::string& Kind() const {
        const auto& [first, second] =
            AppPlatform::IsMobile ? std::tie(popupTypeMobile, popupTypeMobileOld) : std::tie(popupType, popupTypeOld);
        return IsBlank(first) ? second : first;
    }
};

std::string Raw(const std::string& body, std::string_view columnKey, std::string_view camelKey) {
    return TovrikBackend::ReadRawField(body, {columnKey, camelKey});
}

template <class Switch> void ApplySwitch(const std::string& body) {
    Switch::Apply(Switch::Parse(Raw(body, Switch::ColumnKey, Switch::CamelKey)));
}

void ApplySwitches(const std::string& body) {
    ApplySwitch<AuthTicketPolicy>(body);
    ApplySwitch<ModeChoice>(body);
    ApplySwitch<VoicyFeature>(body);
    VoicyFeature::ApplyFirstTab(
        VoicyFeature::Parse(Raw(body, VoicyFeature::FirstTabColumnKey, VoicyFeature::FirstTabCamelKey)));
    BrowserTabs::Apply(Raw(body, BrowserTabs::PcColumnKey, BrowserTabs::PcCamelKey),
                       Raw(body, BrowserTabs::MobileColumnKey, BrowserTabs::MobileCamelKey));
    SeasonalSkinChoice::Apply(Raw(body, SeasonalSkinChoice::ColumnKey, SeasonalSkinChoice::CamelKey));
    ApplySwitch<MetaFeatures>(body);
    ApplySwitch<PrizeAccess>(body);
    ApplySwitch<Crossplay>(body);
    HalloweenEvent::Apply(TovrikBackend::ReadRawField(body, {HalloweenEvent::SecondsKey}),
                          TovrikBackend::ReadRawField(body, {HalloweenEvent::RateKey}));
    ContentCheck::ApplyRemote(Raw(body, "content_check", "contentCheck"));
    Maintenance::Apply(Maintenance::Parse(Raw(body, Maintenance::MobileColumnKey, Maintenance::MobileCamelKey)),
                       Maintenance::Parse(Raw(body, Maintenance::PcColumnKey, Maintenance::PcCamelKey)));
    RequiredVersion::Apply(AppPlatform::IsMobile
                               ? Raw(body, RequiredVersion::MobileColumnKey, RequiredVersion::MobileCamelKey)
                               : Raw(body, RequiredVersion::ColumnKey, RequiredVersion::CamelKey));
}

void LogSwitches(const std::string& kind) {
    const auto either = [](bool value, const char* yes, const char* no) { return std::string(value ? yes : no); };
    const std::string skin = SeasonalSkinChoice::Active();
    Log::Info("[Backend] Reglages lus. Message d'accueil (" + either(AppPlatform::IsMobile, "mobile", "PC") + ") : '" +
              kind + "'. Version exigee : '" + RequiredVersion::Required() + "' (ce build : '" +
              RequiredVersion::Local() + "'). Ticket Steam : " + either(AuthTicketPolicy::Enabled(), "actif", "coupe") +
              ". Choix du mode : " + either(ModeChoice::Available(), "offert", "ferme") +
              ". Voicy : " + either(VoicyFeature::Enabled(), "ouvert", "ferme") +
              either(VoicyFeature::FirstTab(), ", premier onglet", "") + ". Skin : '" +
              (skin.empty() ? "baseline" : skin) + "'. Ouverture du navigateur : '" + BrowserTabs::Opening() +
              "' (PC '" + BrowserTabs::Pc() + "', mobile '" + BrowserTabs::Mobile() +
              "'). Progression et boutique : " + either(MetaFeatures::Available(), "ouvertes", "fermees") +
              ". Mises de partie : " + either(PrizeAccess::PopulationOpen(), "ouvertes", "equipe seulement") +
              ". Crossplay : " + either(Crossplay::Enabled(), "ouvert", "ferme") + ". Maintenance : mobile " +
              either(Maintenance::Mobile(), "ON", "off") + ", PC " + either(Maintenance::Pc(), "ON", "off") + ".");
}

}  // namespace

void TovrikBackend::FetchGeneralSettings(const Callback<void(const std::string& popupType)>& onPopupType) {
    lastGeneralRead = Moment::Now();
    Ask({.operation = "Doriv.php?action=GetGeneral"}, [onPopupType](const ApiAnswer& answer) {
        generalAnswered = true;
        std::string kind;
        if (answer.IsSuccess()) {
            std::string unreadable;
            if (const auto settings = answer.Read<GeneralSettings>(&unreadable)) kind = settings->Kind();
            if (!unreadable.empty()) Log::Info("[Backend] Reglages illisibles : " + unreadable);
            ApplySwitches(answer.body);
            LogSwitches(kind);
        } else {
            Log::Info("[Backend] Reglages non lus : " + answer.error);
        }
        onPopupType(kind);
    });
}

void TovrikBackend::RefreshGeneralSettings() {
    if (lastGeneralRead.IsWithin(MinRefreshSeconds)) return;
    FetchGeneralSettings();
    AnnounceConnectionWhenIdentified();
}

}  // namespace tovrik
