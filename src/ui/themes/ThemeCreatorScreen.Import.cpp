// Files and takes that become sounds, and pictures for the pack and its sounds.
#include "ui/themes/ThemeCreatorScreen.h"

#include <algorithm>
#include <utility>

#include "audio/AudioFileLoader.h"
#include "core/native/NativeFileDialog.h"
#include "core/native/NativeFileDrop.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Workers.h"
#include "engine/device/Device.h"
#include "themes/FolderThemeSource.h"
#include "themes/PackName.h"
#include "ui/themes/CreatorPicker.h"
#include "ui/toolkit/CreatorUi.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

using Ui = CreatorUi;

namespace {

constexpr auto Megabyte = std::uintmax_t(1) << 20;

std::string NameOf(const Path& file) { return "'" + file.filename().string() + "'"; }

bool IsPicture(const Path& file) {
    const std::string extension = ToLower(file.extension().string());
    return std::ranges::find(FolderThemeSource::ImageExtensions, extension) !=
           std::end(FolderThemeSource::ImageExtensions);
}

bool CarriesAudio(const std::vector<Path>& files) { return std::ranges::any_of(files, &AudioFileLoader::IsSupported); }

// The reason for which a file isn't even read; empty for none.
std::string TooHeavy(const Path& file, std::uintmax_t most) {
    std::error_code unknown;
    const std::uintmax_t bytes = std::filesystem::file_size(file, unknown);
    if (unknown || bytes <= most) return "";
    return NameOf(file) + " fait " + Format("{0} Mo, maximum ", bytes / Megabyte) + Format("{0} Mo", most / Megabyte);
}

std::vector<Path> ChoosePictures() {
    return NativeFileDialog::OpenFiles("Choisir une image", "Images", {"png", "jpg", "jpeg"});
}

}  // namespace

// ---- Where files come from ----
void ThemeCreatorScreen::PickSoundFiles() {
    if (!NativeFileDialog::IsSupported()) return ImportFolder();
    EnqueueImport(NativeFileDialog::OpenFiles("Choisir des sons", "Sons",
                                              {AudioFileLoader::Extensions.begin(), AudioFileLoader::Extensions.end()}),
                  false);
}

void ThemeCreatorScreen::ImportFolder() {
    const Path folder = Files::DataFolder() / "Import";
    std::error_code failure;
    std::filesystem::create_directories(folder, failure);
    const std::vector<Path> files = Files::List(folder);
    if (!files.empty()) return EnqueueImport(files, false);
    const bool isShown = Device().OpenFolder(folder);
    Say("Depose tes sons (" + AudioFileLoader::ExtensionsLabel() +
            ") et tes images (PNG, JPG) dans le dossier qui vient de s'ouvrir, puis reclique sur Importer." +
            (isShown ? "" : " (" + folder.string() + ")"),
        Ui::Amber);
}

void ThemeCreatorScreen::DrainDrops() {
    NativeFileDrop::Dropped dropped;
    while (NativeFileDrop::TryDequeue(dropped)) {
        const bool isForPackImage =
            dropped.hasPoint ? look.picture.zone->Contains(dropped.screenPoint) : !CarriesAudio(dropped.paths);
        Log::Info(Format("[Depot] {0} fichier(s) sur la zone ", dropped.paths.size()) +
                  (isForPackImage ? "image" : "sons") +
                  (dropped.hasPoint ? Format(", point ({0:0}, {1:0}).", dropped.screenPoint.x, dropped.screenPoint.y)
                                    : ", sans point."));
        (isForPackImage ? look.picture : look.sounds).zone->Flash();
        EnqueueImport(std::move(dropped.paths), isForPackImage);
    }
}

// ---- One batch after the other ----
void ThemeCreatorScreen::EnqueueImport(std::vector<Path> files, bool isForPackImage) {
    if (files.empty()) return;
    importQueue.push_back({std::move(files), isForPackImage});
    if (!importing) importing = Start(ImportPump());
}

Routine<> ThemeCreatorScreen::ImportPump() {
    while (opening) co_await NextFrame();  // they are for the pack that the player has just chosen
    while (!importQueue.empty()) {
        ImportBatch batch = std::move(importQueue.front());
        importQueue.pop_front();
        co_await ImportRoutine(std::move(batch.files), batch.isForPackImage);
    }
}

Routine<> ThemeCreatorScreen::ImportRoutine(std::vector<Path> files, bool isForPackImage) {
    const auto report = std::make_shared<ImportReport>();
    for (const Path& file : files) {
        if (!IsPicture(file)) {
            constexpr int soundsInAFrame = 4;  // small files are read at once
            co_await ImportSound(file, report);
            if (report->sounds % soundsInAFrame == soundsInAFrame - 1) co_await NextFrame();
            continue;
        }
        const std::string problem = TooHeavy(file, FolderThemeSource::MaxImageBytes);
        ImportedImageRef image;
        if (problem.empty()) image = co_await LoadImage(file);
        if (!image) {
            report->Refuse(problem.empty() ? NameOf(file) + " illisible" : problem);
        } else if (++report->pictures == 1 && isForPackImage) {
            SetPackImage(image);
        }
    }
    Say(report->Text(), !report->HasAnyNew() && report->known == 0                              ? Ui::Warn
                        : report->HasAnyNew() && report->refused == 0 && report->notice.empty() ? Ui::Good
                                                                                                : Ui::Amber);
    RefreshSounds();
    ScrollToNewest(report->sounds);
}

Routine<> ThemeCreatorScreen::ImportSound(Path file, std::shared_ptr<ImportReport> report) {
    if (!AudioFileLoader::IsSupported(file)) {
        report->Refuse();
        co_return;
    }
    if (draft->Contains(file.string())) {
        ++report->known;
        co_return;
    }
    if (const std::string problem = TooHeavy(file, MaxSoundFileBytes); !problem.empty()) {
        report->Refuse(problem);
        co_return;
    }
    Say("Lecture de " + NameOf(file) + "...", Ui::TextColor);
    co_await AudioFileLoader::Load(
        file,
        [this, file, report](const AudioSamplesRef& samples, const std::string& error) {
            if (!samples) return report->Refuse(NameOf(file) + " : " + error);
            draft->Add(samples, file.stem().string(), file.string());
            ++report->sounds;
            if (samples->Duration() >= float(MaxSoundFileSeconds))
                report->notice = NameOf(file) +
                                 Format(" : seules les {0} premieres minutes sont gardees.", MaxSoundFileSeconds / 60);
        },
        MaxSoundFileSeconds);
}

// ---- Pictures ----
// None unless all of it can be read as a picture.
Routine<ImportedImageRef> ThemeCreatorScreen::LoadImage(Path file) {
    auto work = WorkerTask<std::shared_ptr<ImportedImage>>::Run([file]() -> std::shared_ptr<ImportedImage> {
        auto bytes = Files::Read(file, FolderThemeSource::MaxImageBytes);
        if (!bytes) throw std::runtime_error("lecture impossible");
        return ImportedImage::Read(file.stem().string(), std::make_shared<const ByteList>(*std::move(bytes)),
                                   ToLower(file.extension().string()));
    });
    while (!work.IsDone()) co_await NextFrame();
    if (work.HasFailed()) Log::Warning("[Createur] Image " + NameOf(file) + " illisible : " + work.Failure());
    const std::shared_ptr<ImportedImage> image = work.HasFailed() ? nullptr : work.Take();
    if (image) {
        image->sprite = Pictures::Load(image->preview);
        Keep(image);
    }
    co_return image;
}

// It takes the place of an earlier picture of its name. Sounds that show that one keep it, under their own name.
void ThemeCreatorScreen::Keep(const std::shared_ptr<ImportedImage>& image) {
    const auto isNamed = [&](const ImportedImageRef& other) { return other->name == image->name; };
    std::vector<ImportedImageRef> earlier;
    std::ranges::copy_if(images, std::back_inserter(earlier), isNamed);
    std::erase_if(images, isNamed);
    for (const ImportedImageRef& old : earlier) {
        if (*old->bytes == *image->bytes) {
            image->bytes = old->bytes;  // the same file, read again
            continue;
        }
        const auto user = std::ranges::find(draft->sounds, old->bytes, &DraftSound::imageBytes);
        if (user == draft->sounds.end()) continue;
        const auto kept = std::make_shared<ImportedImage>(*old);
        kept->name = (*user)->displayName;
        images.push_back(kept);
    }
    images.push_back(image);
}

void ThemeCreatorScreen::SetPackImage(const ImportedImageRef& image) {
    packImage = image;
    draft->defaultImageBytes = image ? image->bytes : nullptr;
    draft->defaultImageExtension = image ? image->extension : ".png";
    RefreshDetails();
}

void ThemeCreatorScreen::PickPackImage() {
    if (NativeFileDialog::IsSupported()) return EnqueueImport(ChoosePictures(), true);
    OpenImagePicker([this](const ImportedImageRef& image) { SetPackImage(image); });
}

void ThemeCreatorScreen::OpenImagePicker(const Assign& assign) {
    const bool hasDialog = NativeFileDialog::IsSupported();
    if (images.empty() && hasDialog) return PickImageFile(assign);
    if (images.empty())
        return Say("Aucune image en reserve : depose des PNG dans le dossier d'import, puis reclique sur Importer.",
                   Ui::Amber);
    const auto choose = [this, assign](const ImportedImageRef& image) {
        return WhileAlive(this, [this, assign, image] {
            assign(image);
            RefreshSounds();
        });
    };
    CreatorChoices choices{.title = Ui::T("creator.chooseImage"), .size = {620, 640}};
    if (hasDialog)
        choices.first.push_back({.text = Ui::T("creator.chooseFile"),
                                 .choose = WhileAlive(this, [this, assign] { PickImageFile(assign); }),
                                 .back = Ui::Accent});
    choices.first.push_back({.text = Ui::T("creator.noImage"), .choose = choose(nullptr)});
    for (const ImportedImageRef& image : images)
        choices.list.push_back(
            {.text = PackName::OneLine(image->name), .choose = choose(image), .picture = image->sprite});
    CreatorPicker::Open(std::move(choices));
}

void ThemeCreatorScreen::PickImageFile(const Assign& assign) {
    if (const std::vector<Path> files = ChoosePictures(); !files.empty()) Start(AssignFile(files.front(), assign));
}

Routine<> ThemeCreatorScreen::AssignFile(Path file, Assign assign) {
    const ImportedImageRef image = co_await LoadImage(file);
    if (!image) {
        Say(NameOf(file) + " illisible : PNG ou JPG seulement.", Ui::Warn);
        co_return;
    }
    assign(image);
    RefreshSounds();
}

// ---- Takes ----
void ThemeCreatorScreen::StartRecording() {
    if (!recording) Start(RecordRoutine());
}

Routine<> ThemeCreatorScreen::RecordRoutine() {
    const Ref<MicrophoneRecorder> recorder = MicrophoneRecorder::Instance();
    if (!recorder) co_return;
    recording = true;
    SetRecordLabel("creator.recording");
    Kit::SetUsable(look.record, false);
    preview->Stop();  // or the microphone hears it
    const auto result = std::make_shared<std::optional<RecordingResult>>();
    Subscription finished = recorder->Finished.On([result](const RecordingResult& take) { *result = take; });
    recorder->StartRecording(std::min(recordSeconds, MaxRecordSeconds));
    while (!*result) {
        Say(Format("Enregistrement... niveau {0:0.00}", recorder->CurrentLevel()), Ui::Amber);
        co_await NextFrame();
    }
    finished = {};
    recording = false;
    SetRecordLabel("creator.record");
    Kit::SetUsable(look.record, true);
    const RecordingResult take = result->value_or(RecordingResult());
    if (!take.Succeeded()) {
        Say("Micro indisponible : " + take.failureReason, Ui::Warn);
    } else if (!take.hasSignal) {
        Say("Rien entendu : verifie ton micro dans le menu pause.", Ui::Warn);
    } else {
        draft->Add(take.samples, Format("Son {0}", draft->sounds.size() + 1));
        Say("Prise ajoutee. Renomme-la dans la liste pour t'y retrouver.", Ui::Good);
        RefreshSounds();
        ScrollToNewest(1);
    }
}

}  // namespace tovrik
