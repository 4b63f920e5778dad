#include "ui/flow/SearchTeamToggle.h"

#include <algorithm>

#include "backend/DiscordReward.h"
#include "backend/LookingForMates.h"
#include "engine/device/AppPlatform.h"
#include "localization/Localized.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/social/DiscordPanel.h"

namespace tovrik {

void SearchTeamToggle::Created() {
    if (AppPlatform::IsMobile) return node->SetActive(false);
    button = Find<Button>(In::Self, WithInactive);
    if (onSprite == Picture()) onSprite = Pictures::Load("UI/SearchOn");
    if (offSprite == Picture()) offSprite = Pictures::Load("UI/SearchOff");
}

void SearchTeamToggle::Enabled() {
    if (AppPlatform::IsMobile) return;
    if (button) On(button->Clicked, [this] { OnClick(); });
    On(LookingForMates::Changed, [this] { Refresh(); });
    On(DiscordReward::Changed, [this] { Refresh(); });
    LookingForMates::ClearOnStartup();
    Refresh();
}

void SearchTeamToggle::Refresh() {
    if (!stateImage) return;
    const bool isOn = LookingForMates::Active();
    const Picture& sprite = isOn ? onSprite : offSprite;
    auto edit = stateImage->Edit();
    if (sprite.size.x > 0) {
        edit->picture = sprite;
        edit->tint = {};
    } else {
        edit->tint = isOn ? OnTint : OffTint;
    }
}

void SearchTeamToggle::Apply(bool on) {
    nextAllowedClick = world->realTime + std::max(cooldownSeconds, 0.0f);
    LookingForMates::Set(on);
}

void SearchTeamToggle::OnClick() {
    if (DiscordReward::UserId().empty()) return DiscordPanel::Open();
    if (world->realTime < nextAllowedClick) return;
    if (LookingForMates::Active()) return Apply(false);
    ConfirmDialog::Ask(Localized::Get("lfm.confirmTitle"), Localized::Get("lfm.confirmBody"),
                       Localized::Get("lfm.confirmGo"), Localized::Get("common.cancel"), [self = Ref(this)] {
                           if (self) self->Apply(true);
                       });
}

}  // namespace tovrik
