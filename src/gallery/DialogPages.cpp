// What speaks to the player above all screens, and the toolkit's pieces.
#include <cmath>

#include "backend/ShopCatalog.h"
#include "core/switches/Maintenance.h"
#include "core/switches/MetaFeatures.h"
#include "core/switches/PlayerBan.h"
#include "core/switches/RequiredVersion.h"
#include "core/switches/SeasonalSkinChoice.h"
#include "gallery/Cards.h"
#include "gallery/MenuScenePage.h"
#include "gallery/Pages.h"
#include "gallery/SampleTexts.h"
#include "localization/Localized.h"
#include "ui/dialogs/ConfirmDialog.h"
#include "ui/dialogs/PlaytestPopup.h"
#include "ui/dialogs/Walls.h"
#include "ui/flow/HeadphoneHint.h"
#include "ui/toolkit/CoinText.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/CurvedText.h"
#include "ui/toolkit/DropZone.h"
#include "ui/toolkit/Kit.h"
#include "ui/toolkit/LoadingRing.h"
#include "ui/toolkit/Motions.h"
#include "ui/toolkit/UIEntryAnimation.h"
#include "ui/toolkit/UISparkleField.h"
#include "ui/toolkit/UIStickerPopper.h"
#include "ui/toolkit/WaveformSprite.h"

namespace tovrik {

namespace {

std::string T(const char* key) { return Localized::Get(key); }

// Above the menu, as players see it.
void BuildMenuBelow(Node* scene) {
    LoadSampleTexts();
    BuildMenuScenePage(scene);
}

// ---- The dialog ----
void BuildAskPage(Node* scene) {
    BuildMenuBelow(scene);
    ConfirmDialog::Ask(T("shop.confirmTitle"), Localized::Format("shop.confirmBuy", "Stella", 1200), T("shop.buy"), "",
                       {});
}

void BuildTellPage(Node* scene) {
    BuildMenuBelow(scene);
    ConfirmDialog::Tell(std::string(HeadphoneHint::TitleIcon) + " " + T("headphones.title"), T("headphones.message"),
                        T("common.ok"));
}

void BuildPrizePage(Node* scene) {
    BuildMenuBelow(scene);
    ConfirmDialog::Tell(T("prize.wonTitle"), Localized::Format("prize.wonBody", CoinText(12'500)),
                        T("prize.wonButton"));
}

void BuildInvitePage(Node* scene) {
    BuildMenuBelow(scene);
    ConfirmDialog::Invite(T("review.title"), T("review.body"), T("review.write"), T("review.later"), {}, {});
}

void BuildLongPage(Node* scene) {
    BuildMenuBelow(scene);
    std::string message;
    while (message.size() < 5000) message += T("popup.playtestMessage") + " ";
    ConfirmDialog::Ask(T("popup.playtestTitle"), message, T("update.discord"), "", {});
}

// ---- Walls ----
void BuildBanPage(Node* scene) {
    BuildMenuBelow(scene);
    BanGate::Hook();
    PlayerBan::ForceForTesting(2 * 86400, "voice_abuse");
}

void BuildMaintenancePage(Node* scene) {
    BuildMenuBelow(scene);
    MaintenanceGate::Hook();
    Maintenance::ForceHereForTesting(true);
}

void BuildUpdatePage(Node* scene) {
    BuildMenuBelow(scene);
    UpdateGate::Hook();
    RequiredVersion::ForceForTesting("9.1.0");
}

// ---- Announcements ----
template <PopupKind kind> void BuildPopupPage(Node* scene) {
    BuildMenuBelow(scene);
    MetaFeatures::Apply(true);
    ShopProduct bundle;
    bundle.productId = "halloween_bundle";
    bundle.priceRokiBucks = 900;
    bundle.comparePrice = 1500;
    bundle.secondsLeft = 3 * 86400;
    bundle.receivedAt = Moment::Now();
    ShopCatalog::Apply(std::vector{bundle});
    PlaytestPopup::Instance()->Preview(kind);
}

void BuildHalloweenSkinPage(Node* scene) {
    SeasonalSkinChoice::ForceForTesting("halloween");
    BuildAskPage(scene);
}

// ---- Widgets ----
AudioSamplesRef Yodel() {
    std::vector<float> samples(44100);
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const float t = float(i) / 44100;
        samples[i] = std::sin(t * 3000) * std::abs(std::sin(t * 9)) * std::exp(-t);
    }
    return AudioSamples::Make(std::move(samples), 44100);
}

void AddIcons(Rect* into) {
    auto* icons = Add<Grid>(into, "Icons", {.cell = {72, 72}, .spacing = {10, 10}, .columns = 10}, {.at = Fill()});
    for (int kind = 0; kind < UiIcons::Count; ++kind) {
        Image* glyph = nullptr;
        CreatorUi::NewIconButton(icons, UiIcons::NameOf(UiIcons::Kind(kind)), UiIcons::Kind(kind), CreatorUi::TextColor,
                                 72, glyph);
    }
}

void AddDropZone(Rect* column, const std::string& text) {
    Image* fill = CreatorUi::NewCard("Drop", column, CreatorUi::Clear, 16);
    fill->rect->Edit()->minimum.height = 90;
    DashedBorder* border = CreatorUi::NewBorder(fill, CreatorUi::Accent, 16);
    Label* label = CreatorUi::NewLabel("Text", fill, text, 22, CreatorUi::Muted, 0);
    label->rect->Edit()->at = Fill();
    label->Edit()->align = Align::Centre;
    auto* zone = fill->Also<DropZone>();
    zone->Wire(fill, border, fill->Also<Button>(), {});
    zone->Flash();
}

void BuildWidgetsPage(Node* scene) {
    LoadSampleTexts();
    Canvas* canvas = AddCanvas(scene, "Canvas");
    Add<Image>(canvas, "Back", {.tint = Look::Sunset.far}, {.at = Fill()});
    auto column = [&](float x, float width) {
        Rect* panel = Kit::AddPanel(canvas, "Panel", {}, {.position = {x, 0}, .sizeDelta = {width, 940}});
        return Add<Column>(panel, "Column", {.padding = 32, .spacing = 18, .expand = Axes::Width}, {.at = Fill()})
            ->rect;
    };
    using UI = CreatorUi;
    Rect* left = column(-470, 880);
    Kit::AddPanelTitle(left, "Settings", Look::Grape, T("settings.title"));
    AddIcons(AddRect(left, "Icons", {.minimum = {.height = 154}}));
    auto* buttons = Add<Row>(left, "Buttons", {.spacing = 12, .expand = Axes::Width});
    UI::NewButton(buttons, T("common.ok"), UI::Accent, UI::TextColor, {});
    UI::NewButton(buttons, T("settings.title"), UI::Good, UI::Card, {}, UiIcons::Kind::Save);
    UI::NewButton(buttons, T("headphones.message"), UI::Danger, UI::TextColor, {}, UiIcons::Kind::Trash);
    UI::NewInput(left, T("report.messageHint"), "", {}, false, 24);
    UI::NewInput(left, "", T("popup.liveMessage"), {}, true, 24)->rect->Edit()->minimum.height = 110;
    AddDropZone(left, T("report.pickReason"));
    Label* status = UI::NewLabel("Status", left, T("report.sending"), 24, UI::Muted, 40);
    LoadingRing::AttachTo(status)->Show(true);
    Rect* wave = AddRect(left, "Wave", {.minimum = {.height = 120}});
    Add<Image>(wave, "Bars", {.picture = WaveformSprite::Build(Yodel(), 816, 120), .tint = UI::Brand}, {.at = Fill()});

    Rect* right = column(470, 880);
    Rect* arch = AddRect(right, "Arch", {.minimum = {.height = 130}});
    Kit::AddTitle(arch, T("popup.liveTitle"), 64, Fill())->node->Add<CurvedText>(ArchSettings{.arcHeight = 16});
    Rect* list = UI::BuildScrollArea(right, "List");
    for (int i = 0; i < 12; ++i) {
        Image* row = UI::NewCard("Row", list, UI::Row, 14);
        row->Also<Row>({.padding = {16, 8}, .spacing = 12, .align = Align::Left});
        UI::NewIcon(row, UiIcons::Kind(i % UiIcons::Count), 40, UI::Amber);
        UI::NewLabel("Name", row, T("prize.title"), 24, UI::TextColor, 56);
    }
    list->node->Add<UIEntryAnimation>();
}

void BuildMotionsPage(Node* scene) {
    Canvas* canvas = AddCanvas(scene, "Canvas");
    Add<Image>(canvas, "Back", {.tint = Look::Night.near}, {.at = Fill()});
    Canvas* moving = AddCanvas(scene, "Moving", {.order = 1});
    StickerSettings stickers{.appearWindow = {0, 0.5f}};
    for (const char* name : {"Ziggy", "Momo", "Rexi", "Tilda", "Bruno", "Pingo"})
        stickers.sprites.push_back(Pictures::Load(std::string("UI/Stickers/") + name));
    AddRect(moving, "Stickers", {.at = Fill()})->node->Add<UIStickerPopper>(stickers);
    AddRect(moving, "Sparkles", {.at = Fill()})
        ->node->Add<UISparkleField>(SparkleSettings{.sprite = Pictures::Load("UI/Sparkle")});
    Kit::AddButton(moving, "Play", {.text = "Play", .colour = Look::Lime}, At(Align::Bottom, {400, 150}, {0, 60}))
        ->node->Add<AttentionPulse>();
}

}  // namespace

std::vector<GalleryPage> DialogPages() {
    return {
        {"Widgets", BuildWidgetsPage, 1.2},
        {"Motions", BuildMotionsPage, 2.2},
        {"DialogAsk", BuildAskPage, 1.2},
        {"DialogTell", BuildTellPage, 1.2},
        {"DialogPrize", BuildPrizePage, 1.2},
        {"DialogInvite", BuildInvitePage, 1.2},
        {"DialogLong", BuildLongPage, 1.2},
        {"DialogHalloween", BuildHalloweenSkinPage, 1.2},
        {"WallBan", BuildBanPage, 1.2},
        {"WallMaintenance", BuildMaintenancePage, 1.2},
        {"WallUpdate", BuildUpdatePage, 1.2},
        {"PopupOtherGame", BuildPopupPage<PopupKind::StrovanPlaytest>, 1.2},
        {"PopupPlaytest", BuildPopupPage<PopupKind::WelcomePlaytest>, 1.2},
        {"PopupLive", BuildPopupPage<PopupKind::WelcomeLive>, 1.2},
        {"PopupPass", BuildPopupPage<PopupKind::SeasonPass>, 1.2},
        {"PopupAndroid", BuildPopupPage<PopupKind::AndroidAvailable>, 1.2},
        {"PopupHalloween", BuildPopupPage<PopupKind::HalloweenOffer>, 1.2},
        {"PopupSkin", BuildPopupPage<PopupKind::ZelvaSkin>, 1.2},
        {"PopupMobile", BuildPopupPage<PopupKind::MobileAvailable>, 1.2},
    };
}

}  // namespace tovrik
