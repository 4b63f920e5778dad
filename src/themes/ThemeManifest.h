// "theme.json", the manifest of a pack folder.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace tovrik {

struct ThemeManifestSound {
    std::string id;
    std::string file;  // relative to the pack folder
    std::string name;
    std::string image;
    float difficulty = 0.5F;

    template <class F> void Fields(F& f) {
        f("id", id);
        f("file", file);
        f("name", name);
        f("image", image);
        f("difficulty", difficulty);
    }
};

struct ThemeManifest {
    static constexpr std::string_view FileName = "theme.json";
    static constexpr int CurrentFormat = 1;
    static constexpr int MaxSounds = 512;
    static constexpr int MaxSoundIdLength = 96;                    // UTF-16 units
    static constexpr std::size_t MaxBytes = std::size_t(1) << 20;  // two kilobytes a sound

    int format = CurrentFormat;
    std::string id;
    std::string name;
    std::string author;
    std::string description;
    std::string workshopId;
    bool workshopUploaded = false;
    std::string defaultImage;
    std::vector<ThemeManifestSound> sounds;

    // One text a problem; empty when the manifest can be used.
    std::vector<std::string> Validate() const;

    template <class F> void Fields(F& f) {
        f("format", format);
        f("id", id);
        f("name", name);
        f("author", author);
        f("description", description);
        f("workshopId", workshopId);
        f("workshopUploaded", workshopUploaded);
        f("defaultImage", defaultImage);
        f("sounds", sounds);
    }
};

}  // namespace tovrik
