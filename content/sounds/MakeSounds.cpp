#include <cmath>
#include <cstdio>
#include <filesystem>

#include "Effects.h"
#include "Jobs.h"
#include "Mastering.h"
#include "Synthesiser.h"

namespace tovrik {
namespace {

void MakeEffect(const Effect& effect, const std::filesystem::path& folder) {
    Samples sound = effect.make();
    if (effect.isLoop) {
        std::vector<Samples> sides = {sound};
        MasterLoop(sides, effect.loudness);
        return SaveSound(folder / (effect.name + ".ogg"), sides);
    }
    FitForPhones(sound);
    // What has faded away is only silence to load.
    LevelEffect(sound, effect.loudness);
    while (!sound.empty() && std::abs(sound.back()) < 0.001f) sound.pop_back();
    Fade(sound, 0.001, 0.02);
    const std::filesystem::path file = folder / (effect.name + ".wav");
    std::filesystem::create_directories(file.parent_path());
    SaveSound(file, {sound});
}

void MakeMusic(const std::string& name, const Song& song, const std::filesystem::path& folder) {
    std::vector<Samples> sides = Synthesise(song);
    MasterLoop(sides);
    SaveSound(folder / (name + ".ogg"), sides);
}

}  // namespace
}  // namespace tovrik

// Usage: make-sounds FOLDER
// Writes all sounds and all music of the game, synthesised.
int main(int argumentCount, char** arguments) {
    using namespace tovrik;
    if (argumentCount != 2) {
        std::fprintf(stderr, "Usage: %s FOLDER\n", arguments[0]);
        return 2;
    }
    const std::filesystem::path folder = arguments[1];
    std::filesystem::create_directories(folder);
    const std::map<std::string, Song> songs = WriteSongs();
    std::vector<std::function<void()>> jobs;
    for (const auto& [name, title] :
         {std::pair{"menu", "MenuMusic"}, {"halloween", "HalloweenMusic"}, {"round", "RoundMusic"}})
        jobs.push_back([&, name, title] { MakeMusic(title, songs.at(name), folder); });
    for (const Effect& effect : ListEffects()) jobs.push_back([&, effect] { MakeEffect(effect, folder); });
    return RunJobs(jobs) ? 0 : 1;
}
