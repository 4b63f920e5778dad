/*
 * Turns a running game into a list of named numbers. Frame renders the sound of the time that has
 * passed and adds its loudness to the level of whatever Heard says is sounding; frame times and
 * texture sizes gather beside it. Take reads the process, the world and the mixer at that moment,
 * joins them with what Frame has gathered, and then empties the frame times and levels. The
 * texture sizes stay, since they describe what exists now and not a span of time.
 */
#include "bench/evening/Notes.h"

#include <OgreGpuProgramManager.h>
#include <OgreMaterialManager.h>
#include <OgreMeshManager.h>
#include <OgreTextureManager.h>
#include <algorithm>
#include <cmath>
#include <malloc.h>
#include <unistd.h>

#include "backend/PlayerProgress.h"
#include "backend/RokiBucks.h"
#include "backend/SeasonPass.h"
#include "core/audio/AudioManager.h"
#include "core/scenes/SceneNames.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/Mixing.h"
#include "engine/web/Http.h"
#include "gameplay/RoundController.h"
#include "networking/VoiceServices.h"

namespace tovrik {

static double FilesIn(const char* folder) {
    // Listing /proc/self/fd opens a descriptor of its own, so that count includes the listing
    // itself. It is the same one extra each time, which leaves differences between two notes
    // right.
    return double(std::distance(std::filesystem::directory_iterator(folder), std::filesystem::directory_iterator()));
}

static double MegabytesIn(const Path& folder) {
    double bytes = 0;
    std::error_code gone;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file(gone)) bytes += double(entry.file_size(gone));
    return bytes / 1e6;
}

// The first two numbers in statm are the total and the resident size in pages, hence the page
// size: 25,000 pages of 4,096 bytes are 102.4 MB. A file that can't be opened or parsed gives 0.
static double ResidentMegabytes() {
    long all = 0, resident = 0;
    if (std::FILE* file = std::fopen("/proc/self/statm", "r")) {
        if (std::fscanf(file, "%ld %ld", &all, &resident) != 2) resident = 0;
        std::fclose(file);
    }
    return double(resident) * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

static int CountNodes(const Node* node) {
    int count = 1;
    for (const auto& child : node->ChildList()) count += CountNodes(child.get());
    return count;
}

// The whole mix is booked under one kind of sound, and SoundCount means that it isn't measured.
// With a round, its playing sound and phase decide; without one only the lobby counts, where
// speech of anybody else outranks the music.
Notes::Sound Notes::Heard() {
    if (const auto* round = world->Find<RoundController>())
        return !round->IsSoundPlaying()                         ? SoundCount
               : round->State().Phase() == RoundPhase::Playback ? TakeHeard
                                                                : Reference;
    if (Scenes::Active() != SceneNames::Lobby) return SoundCount;
    const IVoiceChat* chat = VoiceServices::Current();
    for (int rank = 0; chat && rank < 5; ++rank)
        if (rank != chat->LocalPlayerIndex() && chat->IsSpeaking(rank)) return Voice;
    return Music;
}

void Notes::Frame(double frameSeconds, double seconds) {
    // Stops at the 1,048,576 places the constructor reserves, about 4.8 hours at 60 frames a
    // second, so that taking notes doesn't itself reallocate and disturb the heap figure.
    if (milliseconds.size() < milliseconds.capacity()) milliseconds.push_back(float(frameSeconds * 1000));
    // Once there is a texture manager the changes are left alone, and Take's "card" values tell of
    // the textures instead. Here a texture of 1024 by 1024 counts as 4,194,304 bytes, and a new
    // size replaces the old one.
    if (!Ogre::TextureManager::getSingletonPtr())
        Textures::TakeChanges([this](int number, const Texture& texture) {
            if (texture.isFreed)
                textures.erase(number);
            else
                textures[number] = std::size_t(texture.width) * std::size_t(texture.height) * 4;
        });
    // Two floats a sample frame: 1/60 s at a rate of 48,000 is 800 frames, 1,600 floats. Rendering
    // comes before the return below, so sound that isn't measured is rendered too.
    stereo.resize(2 * std::size_t(std::lround(seconds * AudioMixer::OutputRate())));
    AudioMixer::Render(stereo.data(), stereo.size() / 2);
    const Sound heard = Heard();
    if (heard == SoundCount) return;
    Level& level = levels[heard];
    level.seconds += seconds;
    for (const float sample : stereo) {
        // Mean square times duration, so that longer stretches weigh more; Take divides by the
        // seconds. A steady 0.5 for 2 s adds up to 0.25 * 2 = 0.5, which becomes 0.25 again, or -6
        // dB.
        level.power += double(sample) * double(sample) / double(stereo.size()) * seconds;
        level.peak = std::max(level.peak, std::abs(sample));
    }
}

Notes::Values Notes::Take() {
    const auto heap = mallinfo2();
    const World::Load load = world->Busy();
    double graphics = 0;
    for (const auto& [number, bytes] : textures) graphics += double(bytes) / 1e6;
    std::size_t sounding = 0;
    {
        // Held just long enough to read the size of the shared list.
        std::lock_guard lock(SoundingSources::guard);
        sounding = SoundingSources::list.size();
    }
    std::ranges::sort(milliseconds);
    // Needs the ascending order made above and rounds the index down: of 1,000 frame times, the
    // share 0.99 picks index 989.
    const auto part = [&](double share) {
        return milliseconds.empty() ? 0 : milliseconds[std::size_t(share * double(milliseconds.size() - 1))];
    };
    const Ref<AudioManager> audio = AudioManager::Instance();
    Values values = {
        {"resident MB", ResidentMegabytes()},
        {"heap MB", double(heap.uordblks + heap.hblkhd) / 1e6},
        {"nodes", CountNodes(world->scene->Parent())},
        {"components", double(world->FindAll<Component>(WithInactive).size())},
        {"running components", double(load.components)},
        {"routines", double(load.routines)},
        {"tweens", double(load.tweens)},
        {"sounding sources", double(sounding)},
        {"textures", double(textures.size())},
        {"textures MB", graphics},
        {"HTTP transfers", Http::Running()},
        {"threads", FilesIn("/proc/self/task")},
        {"open files", FilesIn("/proc/self/fd")},
        {"log kB", double(std::filesystem::file_size(log)) / 1e3},
        {"data folder MB", MegabytesIn(Files::DataFolder())},
        {"frame ms, half", part(0.5)},
        {"frame ms, 99 %", part(0.99)},
    };
    // Must keep the order of the enum Sound, whose values index the levels.
    constexpr std::array names = {"music", "reference", "takes", "voices"};
    for (std::size_t i = 0; i < levels.size(); ++i) {
        const Level level = std::exchange(levels[i], {});
        // Silence has no logarithm, so -100 stands for it. A kind that wasn't heard at all ends
        // there too: 0 / 1e-9 is still 0.
        const auto decibels = [](double power) { return power > 0 ? 10 * std::log10(power) : -100; };
        const std::string name = names[i];
        values.emplace_back(name + " s", level.seconds);
        values.emplace_back(name + " dB", decibels(level.power / std::max(level.seconds, 1e-9)));
        // Squared because the function expects power: a peak of 0.5 becomes 0.25, so -6 dB.
        values.emplace_back(name + " peak dB", decibels(double(level.peak) * double(level.peak)));
    }
    for (const char* name : {"MusicVolume", "SfxVolume", "VoiceVolume", "ChatGain", "VoiceGain", "VoiceSaturation"})
        values.emplace_back(name, AudioMixer::GetValue(name).value_or(-1));
    values.emplace_back("music volume", audio->EffectiveMusicVolume());
    values.emplace_back("music duck", audio->MusicDuck());
    values.emplace_back("XP", PlayerProgress::Xp());
    values.emplace_back("season XP", SeasonPass::Xp());
    values.emplace_back("season level", SeasonPass::Level());
    values.emplace_back("RokiBucks", RokiBucks::Balance());
    // Adds two values for each manager that exists, so the length of the result depends on whether
    // there is a window. Find values by name, not by position.
    const auto count = [&values](const std::string& name, Ogre::ResourceManager* manager) {
        if (!manager) return;  // there is no window
        values.emplace_back("card: " + name, std::ranges::distance(manager->getResourceIterator()));
        values.emplace_back("card: " + name + " MB", double(manager->getMemoryUsage()) / 1e6);
    };
    count("textures", Ogre::TextureManager::getSingletonPtr());
    count("meshes", Ogre::MeshManager::getSingletonPtr());
    count("materials", Ogre::MaterialManager::getSingletonPtr());
    count("shaders", Ogre::GpuProgramManager::getSingletonPtr());
    // Clearing keeps the capacity, which Frame takes as its limit.
    milliseconds.clear();
    return values;
}

}  // namespace tovrik
