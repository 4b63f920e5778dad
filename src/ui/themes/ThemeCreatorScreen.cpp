/*
 * Runs the pack creator's screen from opening to closing and keeps what it shows in step with the
 * draft. Control comes from handlers wired once at the start and from Frame, which polls the
 * workshop's availability, the upload state, dropped files and the number of sounds. Counts, the
 * pack picture and the publish button are all brought up to date by RefreshDetails, while Say
 * writes a status line that Frame hides when its time is over. The layout in look stays empty
 * until Build, so Frame and Destroyed test look.list before they do anything else.
 */
#include "ui/themes/ThemeCreatorScreen.h"

#include <algorithm>
#include <utility>

#include "audio/AudioFileLoader.h"
#include "core/audio/AudioManager.h"
#include "core/native/NativeFileDrop.h"
#include "core/scenes/SceneLoader.h"
#include "core/session/GameSession.h"
#include "core/switches/CreatorAccess.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/interface/Canvas.h"
#include "networking/WorkshopService.h"
#include "themes/PackPublishing.h"
#include "ui/themes/CreatorPicker.h"
#include "ui/themes/SoundTrimPanel.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

using Ui = CreatorUi;

static void BackToMenu() {
    if (const Ref<SceneLoader> loader = SceneLoader::Instance()) loader->Load(SceneNames::MainMenu);
}

void ThemeCreatorScreen::Started() {
    // This comes before anything is built: after a refusal look.list stays null, and Frame and
    // Destroyed have nothing to do.
    if (!CreatorAccess::Allowed()) {
        Log::Warning("[Createur] Ferme pendant le playtest : retour au menu.");
        return BackToMenu();
    }
    preview = node->Add<AudioSource>();
    AudioManager::RouteToSfx(preview);
    draft->author = GameSession::LocalPlayerName();
    OnUntilDestroyed(GameSession::LocalIdentityChanged, [this] { OnIdentityChanged(); });
    // Wire needs the widgets that Build makes. RefreshSounds comes last because it fills the list
    // and, through RefreshDetails, the counts and captions.
    Build();
    Wire();
    NativeFileDrop::Enable();
    OnUntilDestroyed(Localized::LocaleChanged, [this] { OnLocaleChanged(); });
    RefreshSounds();
}

void ThemeCreatorScreen::Build() { look = AddThemeCreator(AddCanvas(node, "Creator")); }

// The handlers reach the draft through this at the moment they run, so Replace can bring in
// another pack without wiring anything again.
void ThemeCreatorScreen::Wire() {
    look.back->SetClick([] { BackToMenu(); });
    look.workshop->SetClick([this] { OpenPackPicker(); });
    look.packs->SetClick([this] { OpenPackPicker(); });
    look.import->SetClick([this] { PickSoundFiles(); });
    look.record->SetClick([this] { StartRecording(); });
    look.save->SetClick([this] { SaveDraft(); });
    look.publish->SetClick([this] { Publish(); });
    OnUntilDestroyed(look.sounds.zone->Clicked, [this] { PickSoundFiles(); });
    OnUntilDestroyed(look.picture.zone->Clicked, [this] { PickPackImage(); });
    OnUntilDestroyed(look.name->Changed, [this](const std::string& text) {
        draft->name = text;
        RefreshDetails();
    });
    OnUntilDestroyed(look.description->Changed, [this](const std::string& text) {
        draft->description = text;
        RefreshDetails();
    });
    RefreshDropLabels();
}

void ThemeCreatorScreen::ReloadFields() {
    // The texts are set quietly because they come from the draft: the Changed handlers are meant
    // for what the player types.
    look.name->SetTextQuietly(draft->name);
    look.description->SetTextQuietly(draft->description);
    RefreshSounds();
}

void ThemeCreatorScreen::RefreshDetails() {
    const int count = int(draft->sounds.size());
    look.soundCount->SetText(Ui::T("creator.soundCount", count));
    look.required->SetText(Ui::T("creator.required", ThemeDraft::MinSounds));
    look.ShowSoundCount(count, ThemeDraft::MinSounds);
    // The length is counted in UTF-16 units, not bytes: an accented letter such as é counts 1,
    // most emoji 2.
    look.letters->SetText(Format("{0} / {1}", Utf16Length(draft->description), ThemeDraft::MaxDescription));
    look.ShowPackPicture(packImage ? packImage->sprite : Picture());
    // Every letter typed during an upload comes here, too: the button stays locked till its end.
    const bool isAvailable = WorkshopServices::Available();
    Kit::SetUsable(look.publish, isAvailable && !isUploading);
    // An upload comes first in the caption, so losing Steam halfway still reads as uploading.
    Kit::SetCaption(look.publish, Ui::T(isUploading            ? "creator.uploading"
                                        : !isAvailable         ? "creator.steamOffline"
                                        : draft->IsPublished() ? "creator.update"
                                                               : "creator.publish"));
}

void ThemeCreatorScreen::RefreshDropLabels() {
    const bool canDrop = NativeFileDrop::IsSupported();
    look.sounds.title->SetText(Ui::T(canDrop ? "creator.dropSounds" : "creator.pickSounds"));
    look.sounds.sub->SetText(Ui::T(canDrop ? "creator.orBrowse" : "creator.clickBrowse"));
    look.picture.title->SetText(Ui::T(canDrop ? "creator.dropImage" : "creator.pickImage"));
    look.hint->SetText(Ui::T("creator.minSounds", ThemeDraft::MinSounds));
    look.formats->SetText(Ui::T("creator.formats", AudioFileLoader::ExtensionsLabel()));
    // Whole megabytes: 20 << 20 bytes divided by 1 << 20 gives 20. A limit in between would be
    // rounded down, 1.5 to 1.
    constexpr auto megabyte = std::uintmax_t(1) << 20;
    look.weight->SetText(Ui::T("creator.maxSize", MaxSoundFileBytes / megabyte));
    look.pictureWeight->SetText(Ui::T("creator.imageLimit", PackPublishing::MaxPictureBytes / megabyte));
}

void ThemeCreatorScreen::SetRecordLabel(const char* key) const { Kit::SetCaption(look.record, Ui::T(key)); }

void ThemeCreatorScreen::Say(const std::string& message, Colour tone) {
    // Warnings and notices in amber stay for 12 seconds, good news and plain text for 6.
    constexpr double seconds = 6, secondsToAct = 12;
    std::string line = message;  // names of files and sounds may hold anything
    // Control characters such as line breaks become spaces. The cast matters where char is signed:
    // the bytes of an accented letter would be negative there, count as below a space and be wiped
    // out.
    std::ranges::replace_if(line, [](char letter) { return std::uint8_t(letter) < ' '; }, ' ');
    look.Say(line, tone);
    sayingUntil = world->time + (tone == Ui::Good || tone == Ui::TextColor ? seconds : secondsToAct);
}

void ThemeCreatorScreen::Frame() {
    if (!look.list) return;
    const bool isReady = WorkshopServices::Available();
    // The exchange stores the new state and returns the old one, so the details are refreshed only
    // when it changes.
    if (std::exchange(workshopWasReady, isReady) != isReady) RefreshDetails();
    // PackPublishing has the last word, so a run that this screen didn't start locks the button
    // too.
    if (PackPublishing::IsRunning() != isUploading) SetUploading(!isUploading);
    DrainDrops();
    // Only the numbers are compared. A change that keeps the count, such as a new cut, has to call
    // RefreshSounds itself.
    if (look.list->node->ChildList().size() != draft->sounds.size()) RefreshSounds();  // while files come in
    // This follows RefreshSounds, which puts the rows back in draft order: a held row returns to
    // the pointer within the same frame.
    HoldReordered();
    if (look.status->node->IsActiveSelf() && world->time >= sayingUntil) look.status->node->SetActive(false);
}

void ThemeCreatorScreen::OnLocaleChanged() {
    RefreshDropLabels();
    RefreshDetails();
    // The record button isn't covered by RefreshDetails, and its caption depends on whether a take
    // is running.
    SetRecordLabel(recording ? "creator.recording" : "creator.record");
}

void ThemeCreatorScreen::OnIdentityChanged() {
    draft->author = GameSession::LocalPlayerName();
    RefreshDetails();
}

void ThemeCreatorScreen::Destroyed() {
    if (!look.list) return;  // it never opened
    NativeFileDrop::Disable();
    if (recording && MicrophoneRecorder::Exists()) MicrophoneRecorder::Instance()->StopEarly();
    // The panels' handlers point to this screen, so they must not stay open after it.
    ClosePanels();
}

void ThemeCreatorScreen::ClosePanels() {
    if (IsShown<SoundTrimPanel>()) SoundTrimPanel::Instance()->Close();
    if (IsShown<CreatorPicker>()) CreatorPicker::Instance()->Close();
}

}  // namespace tovrik
