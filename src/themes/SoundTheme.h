// A sound pack: an ordered list of sounds with a name, pictures and its origin. A mix holds the sounds of several
// packs.
#pragma once
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/interface/Geometry.h"
#include "themes/SoundReference.h"

namespace tovrik {

class SeededRandom;
class SoundTheme;
using SoundThemeRef = std::shared_ptr<SoundTheme>;

class SoundTheme : public std::enable_shared_from_this<SoundTheme> {
public:
    explicit SoundTheme(std::string name = "") : name(std::move(name)) {}

    // What a built-in pack is authored with.
    struct Authored {
        std::string id, displayNameKey, displayName = "Unnamed theme";
        SharedPictureRef icon, defaultSoundImage;
        Colour accentColour;
        std::vector<SoundReferenceRef> sounds;  // places may be empty
        bool availableAtLaunch = true;
    };
    static SoundThemeRef Create(Authored authored);
    static SoundThemeRef CreateExternal(const std::string& themeId, const std::string& displayName,
                                        const std::string& author, std::vector<SoundReferenceRef> content,
                                        SharedPictureRef fallbackImage, const std::string& workshopId);
    static SoundThemeRef CreateMix(const std::string& displayName, const std::vector<SoundThemeRef>& themes);

    const std::string& Name() const { return name; }  // for the log
    const std::string& Id() const { return authored.id.empty() ? name : authored.id; }
    const std::string& DisplayNameKey() const { return authored.displayNameKey; }
    const std::string& FallbackDisplayName() const { return authored.displayName; }
    const SharedPictureRef& Icon() const { return authored.icon; }
    const SharedPictureRef& DefaultSoundImage() const { return authored.defaultSoundImage; }
    const Colour& AccentColor() const { return authored.accentColour; }
    const std::vector<SoundReferenceRef>& Sounds() const { return authored.sounds; }
    int Count() const { return static_cast<int>(authored.sounds.size()); }
    bool AvailableAtLaunch() const { return authored.availableAtLaunch; }
    const std::string& Author() const { return author; }          // empty for a pack that ships with the game
    const std::string& WorkshopId() const { return workshopId; }  // under which others can fetch it
    const std::string& SourceFolder() const { return sourceFolder; }

    bool IsMix() const { return isMix; }
    bool IsExternal() const { return !author.empty(); }
    bool IsShareable() const { return author.empty() || !workshopId.empty(); }
    void BindSourceFolder(const std::string& folder) { sourceFolder = folder; }
    void BindWorkshopId(const std::string& id);  // a blank one is ignored

    SharedPictureRef ImageFor(const SoundReferenceRef& sound);
    SoundThemeRef SourceOf(const SoundReferenceRef& sound);  // the pack of a mix that holds it, else this one
    SoundReferenceRef FindSound(const std::string& soundId) const;

    // The same for two devices that hold the same playable sounds: their number and a hash of their ids.
    std::string ContentSignature() const;

    // The sounds of a game: a bag without replacement, refilled when empty, never the same sound twice in a row.
    std::vector<SoundReferenceRef> PickRound(int count, SeededRandom& random,
                                             const std::set<std::string>* excludedIds = nullptr) const;

private:
    std::string name;
    Authored authored;
    std::string author, workshopId, sourceFolder;
    bool isMix = false;
    std::vector<SoundThemeRef> mixedFrom;
};

}  // namespace tovrik
