#include "ui/social/DiscordPanel.h"

#include "backend/DiscordReward.h"
#include "core/audio/AudioManager.h"
#include "core/choices/SkinCatalog.h"
#include "core/native/WebPage.h"
#include "engine/device/AppPlatform.h"
#include "engine/interface/Markup.h"
#include "networking/DiscordService.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/game/PlayerPortraits.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

namespace {

constexpr float ActionWidth = 260;

int RewardSkin() {  // -1: none
    const SkinCatalog* skins = SkinCatalog::Instance();
    for (int i = 0; skins && i < skins->Count(); ++i)
        if (skins->RequiresDiscordAt(i)) return i;
    return -1;
}

// Another account instead of the one that is linked; the reward stays.
void ChangeAccount() {
    IDiscordService* const service = DiscordServices::Current();
    if (!service) return DiscordReward::Unlink();
    service->Unlink();
    service->Login();
}

Image* AddCard(Parent column, const char* name) {
    Image* card = CreatorUi::NewCard(name, column, CreatorUi::Row, 18);
    card->Also<Row>({.padding = {24, 24, 16, 16}, .spacing = 20, .align = Align::Left, .expand = Axes::Height});
    return card;
}

struct Words {
    Label *title, *text;
};
Words AddWords(Parent card, float textSize) {
    auto* words =
        Add<Column>(card, "Words", {.spacing = 4, .align = Align::Left, .expand = Axes::Width}, {.flexible = {1, 0}});
    Label* title = CreatorUi::NewLabel("Title", words, "", 34, CreatorUi::TextColor, 44);
    {
        auto edit = title->Edit();
        edit->bold = true;
        edit->wrap = false;
        edit->smallest = 22;
        edit->ellipsis = true;
    }
    title->rect->Edit()->minimum.width = 0;
    Label* text = CreatorUi::NewLabel("Text", words, "", textSize, CreatorUi::Muted, 30);
    text->Edit()->balanced = true;
    return {title, text};
}

}  // namespace

DiscordPanel::DiscordPanel()
    : OverlayPanel({.order = SortingOrder, .matchHeight = 0.5f, .window = {980, 880}, .closesForBan = true}) {}

// ---- The ways in ----

void DiscordPanel::Install() { Instance(); }

bool DiscordPanel::FlowSupported() { return !AppPlatform::IsMobile || DiscordServices::Current(); }

void DiscordPanel::Open() {
    if (!FlowSupported()) {
        WebPage::Open(DiscordInvite::Url());
        return;
    }
    const Ref<DiscordPanel> panel = Instance();
    if (!panel) return;
    if (ConfirmDialog::IsWallUp()) panel->RaiseOver(WallSortingOrder - 10);
    panel->SetOpen(true);
}

void DiscordPanel::OpenOver(int sortingOrder) {
    if (const Ref<DiscordPanel> panel = Instance(); panel && FlowSupported()) panel->RaiseOver(sortingOrder);
    Open();
}

void DiscordPanel::OpenOrInvite() {
    if (DiscordReward::LoggedIn())
        WebPage::Open(DiscordInvite::Url());
    else
        Open();
}

// ---- The reward ----

void DiscordPanel::OnSingletonAwake() {
    wasUnlocked = DiscordReward::Unlocked();
    OnUntilDestroyed(DiscordReward::Changed, [this] { OnRewardChanged(); });
}

void DiscordPanel::OnRewardChanged() {
    const bool isUnlocked = DiscordReward::Unlocked();
    if (!std::exchange(wasUnlocked, isUnlocked) && isUnlocked)
        if (const Ref<AudioManager> audio = AudioManager::Instance())
            audio->PlaySfx(LoadAudioClip("Audio/Fanfare"), UnlockVolume);
    if (IsOpen()) ShowTexts();
}

// ---- How it looks ----

void DiscordPanel::Build() {
    AddBackdrop(true);
    Rect* window = Kit::AddPanel(canvas, "Panel", {}, {.sizeDelta = {980, 880}});
    auto* column = Add<Column>(window, "Column", {.padding = {40, 40, 28, 28}, .spacing = 14, .expand = Axes::Width},
                               {.at = Fill()});
    Kit::Localise(Kit::AddPanelTitle(column, "Chat", Look::Grape, "discord.title"));
    introLabel = CreatorUi::NewLabel("Intro", column, "", 24, CreatorUi::TextColor, 40);

    login = AddStep(column, "Step1", "discord.step1Desc");
    join = AddStep(column, "Step2", "discord.step2Desc");
    AddReward(column);
    statusLabel = CreatorUi::NewLabel("Status", column, "", 24, CreatorUi::Amber, 34);
    AddRect(column, "Room", {.flexible = {.height = 1}});

    auto* footer = Add<Row>(column, "Footer", {.spacing = 20, .expand = Axes::Height},
                            {.minimum = {.height = 64}, .flexible = {.height = 0}});
    verifyButton = Kit::Localise(Kit::AddPanelButton(
        footer, {.text = "discord.verify", .name = "Verify", .back = Look::Panel::Accent, .letters = 26}));
    CreatorUi::SetWidth(verifyButton, 380);
    AddRect(footer, "Room", {.flexible = {.width = 1}});
    Button* back = Kit::Localise(Kit::AddPanelButton(footer, {.text = "common.back", .name = "Close", .letters = 26}));
    CreatorUi::SetWidth(back, 300);

    login.action->SetClick([this] { LogIn(); });
    join.action->SetClick([] {
        if (IDiscordService* service = DiscordServices::Current()) service->OpenServer();
    });
    verifyButton->SetClick([] {
        if (IDiscordService* service = DiscordServices::Current()) service->Verify();
    });
    back->SetClick([this] { Close(); });
}

DiscordPanel::Step DiscordPanel::AddStep(Parent column, const char* name, const char* descriptionKey) {
    Image* card = AddCard(column, name);
    const Words words = AddWords(card, 23);
    words.text->SetText(descriptionKey);
    Kit::Localise(words.text);
    auto* side = Add<Column>(card, "Side", {.spacing = 6, .expand = Axes::Width},
                             {.minimum = {.width = ActionWidth}, .flexible = {.width = 0}});
    Button* action = Kit::AddPanelButton(side, {.name = "Action", .back = Look::Panel::Accent, .letters = 30},
                                         {.minimum = {.height = 76}});
    Label* mark = CreatorUi::NewLabel("Status", side, "", 22, CreatorUi::Muted, 32);
    mark->Edit()->align = Align::Centre;
    return {words.title, mark, action};
}

void DiscordPanel::AddReward(Parent column) {
    const int skin = RewardSkin();
    Image* card = AddCard(column, "Reward");
    const Words words = AddWords(card, 26);
    words.title->SetText("discord.rewardTitle");
    Kit::Localise(words.title);
    if (skin < 0) return;
    words.text->SetText("discord.reward");
    Kit::Localise(words.text);
    const Picture face = PlayerPortraits::For(skin);
    if (face.size.x <= 0) return;
    constexpr Vec2 size{128, 128};
    Rect* frame = Kit::AddPortrait(card, SkinCatalog::Instance()->CharacterAt(skin), Look::Sun,
                                   {.at = {.sizeDelta = size}, .minimum = {size.x, size.y}});
    frame->node->FindNode("Picture")->Find<Image>()->Edit()->picture = face;
}

void DiscordPanel::ShowStep(const Step& step, bool isDone, const char* actionKey, bool isUsable) const {
    step.mark->SetText(CreatorUi::T(isDone ? "discord.done" : "discord.pending"));
    step.mark->SetColour(isDone ? Look::Panel::Good : Look::Panel::Muted);
    Kit::SetCaption(step.action, CreatorUi::T(actionKey));
    Kit::SetUsable(step.action, isUsable);
}

void DiscordPanel::ShowTexts() {
    IDiscordService* const service = DiscordServices::Current();
    changes = service ? service->StateChanged.On([this] { ShowTexts(); }) : Subscription();
    const bool isAvailable = DiscordServices::Available(), isFree = isAvailable && !service->IsBusy();
    const bool isLoggedIn = DiscordReward::LoggedIn(), isMember = DiscordReward::JoinedServer();
    const bool canJoin = isAvailable && isLoggedIn && !isMember;

    introLabel->SetText(CreatorUi::T(isLoggedIn && isMember      ? "discord.introDone"
                                     : DiscordReward::Unlocked() ? "discord.introRelink"
                                                                 : "discord.intro"));
    const std::string name = NameWithoutMarks(DiscordReward::UserName());
    login.title->SetText(isLoggedIn && !name.empty() ? CreatorUi::T("discord.step1Linked", name)
                                                     : CreatorUi::T("discord.step1"));
    join.title->SetText(CreatorUi::T("discord.step2"));
    ShowStep(login, isLoggedIn, isLoggedIn ? "discord.change" : "discord.go", isFree);
    ShowStep(join, isMember, "discord.go", canJoin && isFree);
    verifyButton->node->SetActive(canJoin);
    Kit::SetUsable(verifyButton, isFree);

    const std::string status = isAvailable ? service->StatusKey() : "discord.unavailable";
    statusLabel->SetText(status.empty() ? "" : CreatorUi::T(status));
}

// ---- What it does ----

void DiscordPanel::LogIn() {
    if (!DiscordReward::LoggedIn()) {
        if (IDiscordService* service = DiscordServices::Current()) service->Login();
        return;
    }
    if (ConfirmDialog::IsWallUp()) return ChangeAccount();  // a question would take the wall's place
    const std::string name = DiscordReward::UserName();
    ConfirmDialog::Ask(
        CreatorUi::T("discord.changeTitle"),
        CreatorUi::T("discord.changeBody", NameWithoutMarks(name.empty() ? DiscordReward::UserId() : name)),
        CreatorUi::T("discord.changeGo"), CreatorUi::T("common.cancel"), &ChangeAccount);
}

}  // namespace tovrik
