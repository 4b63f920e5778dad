#include "themes/FolderThemeSource.h"

#include <algorithm>
#include <map>

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "themes/ThemeManifest.h"

namespace tovrik {

namespace {

// By full path and write time: a file replaced on disk is read anew, one that several packs share is held once.
std::map<std::string, std::weak_ptr<const SharedPicture>>& Sprites() {
    static std::map<std::string, std::weak_ptr<const SharedPicture>> sprites;
    return sprites;
}

SoundThemeRef Build(const Path& folder, const ThemeManifest& manifest) {
    std::vector<SoundReferenceRef> sounds;
    for (const ThemeManifestSound& entry : manifest.sounds) {
        Path file;
        if (!FolderThemeSource::TryResolve(folder, entry.file, FolderThemeSource::AudioExtensions,
                                           FolderThemeSource::MaxAudioBytes, file)) {
            Log::Warning("[Contenu] '" + manifest.id + "' : fichier absent ou refuse pour '" + entry.id + "' (" +
                         entry.file + ").");
            continue;
        }
        auto sound = std::make_shared<SoundReference>(entry.id);
        sound->BindExternalFile(file.string(), entry.id, IsBlank(entry.name) ? entry.id : entry.name, entry.difficulty);
        if (auto image = FolderThemeSource::LoadSprite(folder, entry.image)) sound->SetImage(std::move(image));
        sounds.push_back(std::move(sound));
    }
    if (sounds.empty()) {
        Log::Warning("[Contenu] '" + manifest.id + "' : aucun fichier trouve, pack ignore.");
        return nullptr;
    }
    SoundThemeRef theme =
        SoundTheme::CreateExternal(manifest.id, manifest.name, manifest.author, std::move(sounds),
                                   FolderThemeSource::LoadSprite(folder, manifest.defaultImage), manifest.workshopId);
    theme->BindSourceFolder(folder.string());
    return theme;
}

}  // namespace

std::vector<SoundThemeRef> FolderThemeSource::Load() {
    std::vector<SoundThemeRef> themes;
    if (root.empty()) return themes;
    for (const Path& folder : Files::Folders(root)) {
        if (SoundThemeRef theme = LoadTheme(folder)) themes.push_back(std::move(theme));
    }
    return themes;
}

std::vector<SoundThemeRef> FolderThemeSource::LoadSingle() const {
    SoundThemeRef theme = root.empty() ? nullptr : LoadTheme(root);
    return theme ? std::vector{std::move(theme)} : std::vector<SoundThemeRef>{};
}

SoundThemeRef FolderThemeSource::LoadTheme(const Path& folder) {
    const Path file = folder / ThemeManifest::FileName;
    std::error_code failure;
    if (!std::filesystem::exists(file, failure)) return nullptr;
    std::string error = "lecture impossible";
    std::optional<ThemeManifest> manifest;
    if (const auto text = Files::ReadText(file)) manifest = FromJsonText<ThemeManifest>(*text, &error);
    if (!manifest) {
        Log::Warning("[Contenu] Manifeste illisible dans '" + folder.string() + "' : " + error);
        return nullptr;
    }
    if (manifest->format > ThemeManifest::CurrentFormat) {
        Log::Warning(Format("[Contenu] '{0}' demande le format {1}, ", manifest->id, manifest->format) +
                     Format("ce jeu lit jusqu'au {0}. Pack ignore.", ThemeManifest::CurrentFormat));
        return nullptr;
    }
    if (const auto problems = manifest->Validate(); !problems.empty()) {
        Log::Warning("[Contenu] '" + manifest->id + "' inutilisable :\n  " + Join(problems, "\n  "));
        return nullptr;
    }
    return Build(folder, *manifest);
}

bool FolderThemeSource::TryResolve(const Path& folder, const std::string& relativePath,
                                   std::span<const std::string_view> allowedExtensions, std::uint64_t maxBytes,
                                   Path& resolved) {
    if (IsBlank(relativePath)) return false;
    if (Path(relativePath).is_absolute()) {
        Log::Warning("[Contenu] Chemin absolu refuse dans un manifeste : '" + relativePath + "'.");
        return false;
    }
    if (relativePath.find('\0') != std::string::npos) {
        Log::Warning("[Contenu] Chemin illisible '" + ReplaceAll(relativePath, std::string_view("\0", 1), "?") +
                     "' : caractere nul");
        return false;
    }
    const Path file = (folder / relativePath).lexically_normal();
    if (!Files::IsInside(file, folder)) {
        Log::Warning("[Contenu] Chemin hors du pack refuse : '" + relativePath + "'.");
        return false;
    }
    const std::string extension = file.extension().string();
    if (std::ranges::none_of(allowedExtensions, [&](auto allowed) { return EqualsIgnoreCase(extension, allowed); })) {
        Log::Warning("[Contenu] Extension refusee pour '" + relativePath +
                     "' (attendu : " + Join({allowedExtensions.begin(), allowedExtensions.end()}, ", ") + ").");
        return false;
    }
    std::error_code failure;
    const auto status = std::filesystem::status(file, failure);
    if (!std::filesystem::exists(status)) return false;
    const std::uint64_t size = std::filesystem::is_regular_file(status) ? std::filesystem::file_size(file, failure) : 0;
    if (failure || !std::filesystem::is_regular_file(status)) {
        Log::Warning("[Contenu] Fichier illisible '" + relativePath +
                     "' : " + (failure ? failure.message() : "pas un fichier"));
        return false;
    }
    if (size > maxBytes) {
        Log::Warning("[Contenu] Fichier trop gros refuse : '" + relativePath + "' " +
                     Format("({0} Mo > {1} Mo).", size >> 20, maxBytes >> 20));
        return false;
    }
    resolved = std::filesystem::weakly_canonical(file, failure);
    if (failure) resolved = file.lexically_normal();
    return true;
}

SharedPictureRef FolderThemeSource::LoadSprite(const Path& folder, const std::string& relativePath) {
    Path file;
    if (!TryResolve(folder, relativePath, ImageExtensions, MaxImageBytes, file)) return nullptr;
    const auto written = Files::WriteTime(file);
    const std::string key = written ? file.string() + "|" + std::to_string(written->ticks) : "";
    auto& sprites = Sprites();
    if (const auto known = sprites.find(key); known != sprites.end()) {
        if (SharedPictureRef picture = known->second.lock()) return picture;
        sprites.erase(known);
    }
    auto bytes = Files::Read(file);
    if (!bytes) {
        Log::Warning("[Contenu] Image illisible '" + file.string() + "' : lecture impossible");
        return nullptr;
    }
    SharedPictureRef picture = SharedPicture::FromBytes(*std::move(bytes));
    if (picture && written) sprites[key] = picture;
    return picture;
}

}  // namespace tovrik
