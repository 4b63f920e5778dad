// Packs of the outside sound service as folders.
#include "audio/AudioFileLoader.h"
#include "audio/AudioSampleUtils.h"
#include "audio/WavCodec.h"
#include "backend/Api.h"
#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Workers.h"
#include "engine/web/WebAddress.h"
#include "themes/PackFolders.h"
#include "themes/ThemeCatalog.h"
#include "themes/ThemeManifest.h"
#include "themes/VoicyAnswers.h"
#include "themes/VoicyMediaCache.h"

namespace tovrik {

namespace {

constexpr const char* Tag = "[Voicy]";

// None when nothing of the clip's id is left, or when an earlier clip has the same.
std::string SoundIdFor(const std::string& clipId, std::set<std::string>& used) {
    constexpr std::size_t longest = 91;  // UTF-16 units, before the last letter
    std::string id = "v";
    std::size_t length = 1;
    for (const char32_t letter : ToLetters(clipId)) {
        if (length > longest) break;
        if (!IsLetter(letter) && !IsDigit(letter) && letter != '_' && letter != '-') continue;
        AppendUtf8(id, letter);
        length += letter > 0xFFFF ? 2 : 1;
    }
    return length > 1 && used.insert(id).second ? id : std::string();
}

std::string SourcesOf(const std::string& image, const auto& clips) {
    std::string sources = image.empty() ? "" : image + "\n";
    for (const auto& clip : clips)
        if (!clip.url.empty()) sources += clip.url + "\n";
    return sources;
}

void ForgetMedia(const Path& folder) {
    const Path file = folder / VoicyLibrary::SourcesFile;
    std::error_code unreadable;
    if (!std::filesystem::exists(file, unreadable)) return;
    const auto sources = Files::ReadText(file);
    if (!sources) Log::Warning("[Voicy] Cache du pack non vide : lecture impossible");
    for (const std::string& address : Split(sources.value_or(""), '\n'))
        VoicyMediaCache::Forget(std::string(Trim(address)));
}

// On a worker: whether it went well.
Routine<bool> Write(std::function<bool()> write) {
    auto writing = WorkerTask<bool>::Run(std::move(write));
    co_await Until([writing] { return writing.IsDone(); });
    co_return !writing.HasFailed() && writing.Take();
}
Routine<bool> Write(Path file, std::string text) {
    return Write([file = std::move(file), text = std::move(text)] { return Files::Replace(file, text); });
}

Routine<> Fetch(std::string url, std::string extension, Request<VoicyMediaCache::Fetched> media) {
    media.Complete(co_await VoicyMediaCache::Fetch(std::move(url), std::move(extension)));
}

}  // namespace

Path VoicyLibrary::Root() { return Files::DataFolder() / "VoicyThemes"; }

void VoicyLibrary::OnSingletonAwake() {
    node->name = "[Voicy]";
    Files::FinishSwaps(Root());
    progress = node->Add<PackArrivals>(Root(), Tag);
}

const std::vector<std::string>& VoicyLibrary::InstalledFolders() {
    static const std::vector<std::string> none;
    const auto library = Open();
    if (!library) return none;
    if (!library->scanned) library->ScanFolders();
    return library->installedFolders;
}

bool VoicyLibrary::Rescan() {
    const auto library = Instance();
    return library && library->ScanFolders();
}

bool VoicyLibrary::ScanFolders() {
    scanned = true;
    std::error_code failure;
    const std::filesystem::directory_iterator listing(Root(), failure);
    if (failure && failure != std::errc::no_such_file_or_directory)
        Log::Warning("[Voicy] Lecture du dossier impossible : " + failure.message());
    progress->Sweep();
    std::vector<std::string> found = PackFolders::Installed(Root(), IsPackId);
    const bool hasChanged = found != installedFolders;
    installedFolders = std::move(found);
    return hasChanged;
}

void VoicyLibrary::NotifyChange() {
    ThemeCatalog::Invalidate();
    InstalledChanged.Raise();
}

bool VoicyLibrary::IsInstalled(const std::string& packId) {
    return VoicyFeature::Enabled() && IsPackId(packId) && PackFolders::IsPack(Root() / packId);
}

bool VoicyLibrary::IsDownloading(const std::string& packId) {
    return Exists() && Instance()->progress->Contains(packId);
}

float VoicyLibrary::DownloadProgress(const std::string& packId) {
    return Exists() ? Instance()->progress->Progress(packId) : -1;
}

void VoicyLibrary::Delete(const std::string& packId, const Callback<void(bool)>& completed) {
    bool isDeleted = false;
    if (const auto library = Instance()) {
        if (IsPackId(packId)) {
            library->progress->GiveBack(packId);  // else a running update would bring the pack back
            ForgetMedia(library->progress->Staging(packId));
            const Path folder = Root() / packId;
            ForgetMedia(folder);
            isDeleted = PackFolders::Delete(folder, Tag);
            if (isDeleted || !PackFolders::IsPack(folder)) std::erase(library->installedFolders, folder.string());
        }
        library->NotifyChange();
    }
    completed(isDeleted);
}

void VoicyLibrary::Download(const std::string& packId) {
    const auto library = IsPackId(packId) ? Open() : nullptr;
    if (!library) return;
    if (const PackArrivalRef arrival = library->progress->Begin(packId))
        library->Start(library->InstallRoutine(arrival));
}

Routine<> VoicyLibrary::InstallRoutine(PackArrivalRef arrival) {
    if (!co_await progress->Bring(arrival, Fill(arrival, progress->Staging(arrival->id)))) co_return;
    ScanFolders();
    NotifyChange();
    Report("Installed", arrival->id, "");
}

Routine<std::string> VoicyLibrary::Fill(PackArrivalRef arrival, Path staging) {
    const std::string& packId = arrival->id;
    const auto ask = [&] {
        return CallApi(
            {.operation = std::string(Endpoint) + "?action=Pack&id=" + packId, .timeoutSeconds = BrowseTimeoutSeconds});
    };
    const ApiAnswer answer = co_await ask();
    std::string unreadable;
    std::optional<PackPayload> payload;
    if (answer.IsSuccess()) {
        payload = answer.Read<PackPayload>(&unreadable);
        if (!unreadable.empty()) Log::Warning("[Voicy] Pack " + packId + " illisible : " + unreadable);
    } else {
        Log::Warning("[Voicy] Pack " + packId + " injoignable : " + answer.error);
    }
    if (!payload || !payload->success || !payload->pack || payload->pack->clips.empty())
        co_return payload && !payload->message.empty() ? payload->message : std::string("reponse vide");

    PackSnapshot& pack = *payload->pack;
    const std::size_t offered = pack.clips.size();
    if (offered > ThemeManifest::MaxSounds) pack.clips.resize(ThemeManifest::MaxSounds);
    // First, so that what is fetched can be forgotten whenever the pack is given back.
    if (!co_await Write(staging / SourcesFile, SourcesOf(pack.image, pack.clips)))
        co_return std::string("installation : ecriture impossible");

    ThemeManifest manifest{.id = ThemeIdFor(packId),
                           .name = IsBlank(pack.name) ? Author : pack.name,
                           .author = Author,
                           .description = Author,
                           .workshopId = packId,
                           .workshopUploaded = true};
    manifest.defaultImage = co_await FetchPicture(arrival, pack.image, staging, "pack");
    std::set<std::string> used;
    for (std::size_t i = 0; i < pack.clips.size() && arrival->isWanted; ++i) {
        const PackClip& clip = pack.clips[i];
        const std::string soundId = SoundIdFor(clip.id, used);
        if (soundId.empty() || clip.url.empty()) continue;
        const std::string file = Format("s{0:00}.wav", i);
        Got got = co_await FetchSound(arrival, clip.url, staging / file);
        if (got == Got::CutOff) {  // is the sound's server gone, or the whole line? Then the rest would be skipped, too
            if (!(co_await ask()).IsSuccess()) co_return std::string("connexion perdue");
            got = co_await FetchSound(arrival, clip.url, staging / file);
        }
        if (!arrival->isWanted) break;
        arrival->progress = static_cast<float>(i + 1) / static_cast<float>(pack.clips.size() + 1);
        if (got == Got::Sound) {
            const std::string name(Trim(clip.name));
            manifest.sounds.push_back({.id = soundId, .file = file, .name = name.empty() ? soundId : name});
        } else {
            Log::Warning("[Voicy] Pack " + packId + " : son '" + clip.name + "' saute.");
        }
    }
    if (manifest.sounds.empty()) co_return std::string("aucun son n'a pu etre converti");
    if (!co_await Write(staging / ThemeManifest::FileName, ToJsonText(manifest)))
        co_return std::string("installation : ecriture impossible");
    arrival->news = Format("[Voicy] Pack {0} installe : {1} son(s) sur {2}.", packId, manifest.sounds.size(), offered);
    co_return std::string();
}

// The kept file of an address; none, with the problem in the log, when it can't be had, or when the pack was given
// back.
Routine<VoicyMediaCache::Fetched> VoicyLibrary::FetchMedia(PackArrivalRef arrival, std::string url,
                                                           std::string extension, std::string problem) {
    const Request<VoicyMediaCache::Fetched> media;
    const Ref<Task> fetching = Start(Fetch(std::move(url), std::move(extension), media));
    co_await Until([=] { return media.IsDone() || !arrival->isWanted; });
    if (!media.IsDone()) {
        Stop(fetching);
        co_return VoicyMediaCache::Fetched();
    }
    const VoicyMediaCache::Fetched fetched = co_await media;
    if (!fetched.error.empty() && !problem.empty()) Log::Warning(problem + fetched.error);
    co_return fetched;
}

Routine<VoicyLibrary::Got> VoicyLibrary::FetchSound(PackArrivalRef arrival, std::string url, Path destination) {
    std::string extension = UrlExtension(url);
    if (extension != ".ogg" && extension != ".wav") extension = ".mp3";
    const VoicyMediaCache::Fetched media =
        co_await FetchMedia(arrival, url, extension, "[Voicy] Son injoignable (" + url + ") : ");
    if (media.file.empty()) co_return media.isCutOff ? Got::CutOff : Got::Nothing;

    AudioSamplesRef samples;
    std::string error;
    co_await AudioFileLoader::Load(
        media.file,
        [&](const AudioSamplesRef& loaded, const std::string& problem) {
            samples = loaded;
            error = problem;
        },
        StoredSeconds);
    if (!arrival->isWanted) co_return Got::Nothing;
    if (!samples || samples->IsEmpty()) {
        VoicyMediaCache::Forget(url, extension);  // so that it is fetched anew the next time
        Log::Warning("[Voicy] Son illisible (" + url + ") : " + error);
        co_return Got::Nothing;
    }
    const bool isWritten = co_await Write([samples, destination] {
        AudioSamplesRef stored = AudioSampleUtils::Crop(samples, 0, StoredSeconds);
        if (stored->SampleRate() > StoredSampleRate) stored = AudioSampleUtils::Resample(stored, StoredSampleRate);
        return Files::Replace(destination, WavCodec::Encode(stored));
    });
    if (!isWritten) Log::Warning("[Voicy] Son non ecrit : ecriture impossible");
    co_return isWritten ? Got::Sound : Got::Nothing;
}

// Its file name in the folder, or nothing.
Routine<std::string> VoicyLibrary::FetchPicture(PackArrivalRef arrival, std::string url, Path folder,
                                                std::string name) {
    std::string extension = UrlExtension(url);
    if (extension == ".jpeg") extension = ".jpg";
    if (extension != ".png" && extension != ".jpg") co_return std::string();
    const Path media = (co_await FetchMedia(arrival, url, extension, "")).file;
    if (media.empty()) co_return std::string();
    name += extension;
    const bool isCopied = co_await Write([media, destination = folder / name] {
        return std::filesystem::copy_file(media, destination, std::filesystem::copy_options::overwrite_existing);
    });
    if (isCopied) co_return name;
    Log::Warning("[Voicy] Image du pack non copiee : ecriture impossible");
    co_return std::string();
}

}  // namespace tovrik
