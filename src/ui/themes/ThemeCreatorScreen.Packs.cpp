// Packs on their way: into the player's folder, back from it, and into the workshop.
#include "ui/themes/ThemeCreatorScreen.h"

#include <algorithm>
#include <utility>

#include "core/Deployment.h"
#include "core/native/WebPage.h"
#include "core/session/GameSession.h"
#include "engine/base/Text.h"
#include "engine/base/Workers.h"
#include "engine/device/Device.h"
#include "engine/web/Http.h"
#include "themes/PackName.h"
#include "themes/PackPublishing.h"
#include "themes/ThemeCatalog.h"
#include "ui/themes/CreatorPicker.h"
#include "ui/toolkit/CreatorUi.h"

namespace tovrik {

using Ui = CreatorUi;

// ---- Saving ----
bool ThemeCreatorScreen::MaySave() {
    // Every problem found goes into a single Say, so the player sees the whole list at once.
    // SaveDraft and Publish both pass through here, so a draft with problems neither reaches the
    // disk nor the workshop.
    const std::vector<std::string> problems = draft->Validate();
    if (!problems.empty()) Say("Corrige d'abord : " + Join(problems, " "), Ui::Warn);
    return problems.empty();
}

// The writing itself is left to PackPublishing, which answers through the callback. That callback
// uses this, hence WhileAlive around it: the player may have left the screen by then.
void ThemeCreatorScreen::SaveDraft() {
    if (!MaySave()) return;
    PackPublishing::Instance()->Save(
        draft, WhileAlive(this, [this](const std::optional<Path>& folder, const std::string& error) {
            // No folder is the sign of failure, and only then does error hold the reason.
            if (!folder) return Say("Enregistrement impossible : " + error, Ui::Warn);
            Say("Pack enregistre. Il est jouable des maintenant dans le lobby.", Ui::Good);
            Device().OpenFolder(*folder);
        }));
}

// ---- Reopening ----
void ThemeCreatorScreen::OpenPackPicker() {
    CreatorChoices choices{.title = Ui::T("creator.workshopTitle"),
                           .size = {760, 640},
                           .first = {{.text = Ui::T("creator.newPack"),
                                      .choose = WhileAlive(this, [this] { NewPack(); }),
                                      .back = Ui::Good,
                                      .fore = Ui::Background}},
                           .nothing = Ui::T("creator.noPacks")};
    // The folder is listed anew at each opening, so a pack saved a moment ago is among the
    // choices.
    for (const ThemeDraft::Summary& pack : ThemeDraft::ListPacks(ThemeCatalog::UserThemesFolder())) {
        // The order decides: a pack with both flags reads as published, and one with neither is a
        // draft.
        const char* state = pack.published    ? "creator.statePublished"
                            : pack.incomplete ? "creator.stateIncomplete"
                                              : "creator.stateDraft";
        choices.list.push_back(
            {.text = Localized::Line(PackName::OneLine(pack.name) + "   (" +
                                     Ui::T("creator.soundCount", pack.soundCount) + ")   " + Ui::T(state)),
             .choose = WhileAlive(this, [this, folder = pack.folder] {
                 // An earlier load is stopped before the new one starts, so after two quick
                 // choices only the last pack arrives. The folder is copied into the handler
                 // because the summaries are gone once the loop ends.
                 LeavePack();
                 opening = Start(LoadPack(folder));
             })});
    }
    CreatorPicker::Open(std::move(choices));
}

// What was still coming in was meant for it.
void ThemeCreatorScreen::LeavePack() {
    // The waiting batches must go along with the running import, or files chosen for the old pack
    // would land in the next one.
    Stop(opening);
    Stop(importing);
    importQueue.clear();
}

// A fresh draft doesn't know its author, so the name is set here as Started does for the first
// one.
void ThemeCreatorScreen::NewPack() {
    LeavePack();
    auto next = std::make_shared<ThemeDraft>();
    next->author = GameSession::LocalPlayerName();
    Replace(std::move(next), nullptr);
}

// Panels close first because their handlers hold sounds of the old pack: a slice added from an
// open trim panel would go into the new draft. ReloadFields comes last, since it reads both the
// draft and packImage.
void ThemeCreatorScreen::Replace(std::shared_ptr<ThemeDraft> next, ImportedImageRef picture) {
    ClosePanels();
    waveforms.clear();
    draft = std::move(next);
    packImage = std::move(picture);
    ReloadFields();
}

// Files are read on a worker, sprites are made back in the routine, and only then does Replace
// swap the pack. Until that point the old draft stays in use, so an unreadable folder costs the
// player nothing.
Routine<> ThemeCreatorScreen::LoadPack(Path folder) {
    while (PackPublishing::IsSaving()) co_await NextFrame();  // it may be this one
    struct Loaded {
        std::shared_ptr<ThemeDraft> draft;
        std::vector<std::shared_ptr<ImportedImage>> pictures;  // of the pack and of its sounds, that are new here
    };
    // The worker gets its own copy of the reserve, so it never touches images while frames go on.
    // Being mutable, the copy also takes in the new pictures, which lets a repeat within the same
    // pack be found.
    auto work = WorkerTask<Loaded>::Run([folder, known = images]() mutable {
        Loaded loaded;
        auto read = ThemeDraft::Load(folder);
        if (!read) return loaded;
        loaded.draft = std::make_shared<ThemeDraft>(*std::move(read));
        // A picture of several sounds is in the folder several times, and in the list to choose from once.
        const auto add = [&](const std::string& name, PictureFile& bytes, const std::string& extension) {
            if (!bytes) return;
            // Contents are compared, not pointers, because each file read from the folder has
            // bytes of its own.
            const auto isSame = [&](const ImportedImageRef& other) { return *other->bytes == *bytes; };
            if (const auto same = std::ranges::find_if(known, isSame); same != known.end()) {
                // This writes into the draft through the reference. ImageOf later looks pictures
                // up by pointer, so equal pictures must share one: with three sounds using the
                // same new picture, the first adds it and the other two take over its pointer.
                bytes = (*same)->bytes;
            } else if (auto picture = ImportedImage::Read(name, bytes, extension)) {
                known.push_back(picture);
                loaded.pictures.push_back(picture);
            }
        };
        add(loaded.draft->name, loaded.draft->defaultImageBytes, loaded.draft->defaultImageExtension);
        for (const DraftSoundRef& sound : loaded.draft->sounds)
            add(sound->displayName, sound->imageBytes, sound->imageExtension);
        return loaded;
    });
    do co_await NextFrame();  // never within the click that asks for it, however quick the worker is
    while (!work.IsDone());
    // A failed worker and a folder that Load refuses both end as an empty draft, so one test below
    // covers them.
    const Loaded loaded = work.HasFailed() ? Loaded() : work.Take();
    if (!loaded.draft) {
        Say("Pack illisible : " + folder.string(), Ui::Warn);
        co_return;
    }
    // The pictures must be in images before Replace, as ImageOf searches there for the pack's own
    // picture.
    for (const auto& image : loaded.pictures) {
        image->sprite = Pictures::Load(image->preview);
        images.push_back(image);
    }
    Replace(loaded.draft, ImageOf(loaded.draft->defaultImageBytes));
    Say("'" + draft->name +
            (draft->IsPublished()    ? "' repris. En ligne — republier mettra a jour l'item existant."
             : draft->IsIncomplete() ? "' repris. Un item existe sur Steam mais son contenu n'y est jamais arrive : "
                                       "republier le completera."
                                     : "' repris. Brouillon, jamais publie."),
        Ui::Good);
}

// ---- Publishing ----
void ThemeCreatorScreen::Publish() {
    if (const std::string problem = PackPublishing::ProblemOf(*draft); !problem.empty()) return Say(problem, Ui::Warn);
    if (!MaySave()) return;
    // The button is locked before the call, so that an answer arriving at once would still have
    // the last word.
    SetUploading(true);
    Say(Ui::T("creator.uploading"), Ui::Amber);
    PackPublishing::Instance()->Publish(
        draft, WhileAlive(this, [this](const WorkshopPublishResult& result, const std::string& unsaved) {
            OnPublished(result, unsaved);
        }));
}

// RefreshDetails reads isUploading for the button's caption and state, so the flag is set first.
void ThemeCreatorScreen::SetUploading(bool isOn) {
    isUploading = isOn;
    look.ShowUploading(isOn);
    RefreshDetails();
}

// The upload and the saving that goes with it can fail apart: unsaved may hold an error even when
// the result is a success.
void ThemeCreatorScreen::OnPublished(const WorkshopPublishResult& result, const std::string& unsaved) {
    SetUploading(false);
    Say(result.success ? result.message : "Echec : " + result.message, result.success ? Ui::Good : Ui::Warn);
    if (!unsaved.empty()) Say("Enregistrement impossible : " + unsaved, Ui::Warn);  // what one must act on comes last
    // A success without an id ends with the message, since there is no page to open.
    if (result.success && !result.publishedFileId.empty())
        WebPage::Open(Deployment::Current().publishedPackUrl + EscapeUri(result.publishedFileId));
}

}  // namespace tovrik
