// Any text as the manifest of a pack folder: nothing outside the folder is read.
#include <unistd.h>

#include "audio/WavCodec.h"
#include "tests/fuzz/Fuzz.h"
#include "themes/FolderThemeSource.h"
#include "themes/SoundTheme.h"

namespace tovrik {

namespace {

constexpr int Inside = 8'000, Outside = 16'000;  // the rates of sounds tell where they were read

Path MakePack() {
    const Path place = std::filesystem::temp_directory_path() / ("tovrik-fuzz-packs-" + std::to_string(getpid()));
    const auto fill = [](const Path& folder, int rate) {
        Files::Replace(folder / "a.wav", WavCodec::Encode(AudioSamples::Make({0.1f, 0.2f}, rate)));
        Files::Replace(folder / "a.png", PictureCodec::EncodePng(Pixels(rate / 1000, 1)));
    };
    fill(place, Outside);
    fill(place / "pack", Inside);
    fill(place / "pack/more", Inside);
    std::filesystem::create_symlink(place, place / "pack/link");
    return place / "pack";
}

}  // namespace

void Try(std::span<const std::uint8_t> input) {
    static const Path pack = MakePack();
    Files::Replace(pack / "theme.json", input);
    const SoundThemeRef theme = FolderThemeSource::LoadTheme(pack);
    if (!theme) return;
    Demand(!theme->Sounds().empty(), "a pack has sounds");
    for (const SoundReferenceRef& sound : theme->Sounds()) {
        const AudioClipRef clip = sound->ReferenceClip();
        Demand(!clip || clip->rate == Inside, "sounds lie in their pack");
        Demand(!sound->Image() || sound->Image()->Size().width == Inside / 1000, "pictures lie in their pack");
    }
}

}  // namespace tovrik
