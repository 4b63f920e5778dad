// One sound that players imitate: built into the game, read from a pack's folder, or lent by the host of a game.
#pragma once
#include <memory>
#include <string>

#include "audio/AudioSamples.h"
#include "engine/base/SharedPicture.h"
#include "engine/base/Workers.h"

namespace tovrik {

class SoundReference;
using SoundReferenceRef = std::shared_ptr<SoundReference>;

class SoundReference : public std::enable_shared_from_this<SoundReference> {
public:
    static constexpr int LongestSeconds = 30;  // of a pack's file: rounds play a few

    explicit SoundReference(std::string name = "") : name(std::move(name)) {}

    // What a built-in sound is authored with.
    struct Authored {
        std::string id, displayNameKey, displayName = "Unnamed sound";
        SharedPictureRef image;
        AudioClipRef clip;
        float difficulty = 0.5F;
        float recordSeconds = 5;
    };
    static SoundReferenceRef Create(Authored authored);
    static SoundReferenceRef CreateLent(const std::string& soundId, const std::string& displayName,
                                        const std::string& packName, const std::string& packWorkshopId,
                                        AudioClipRef clip, SharedPictureRef picture);
    void BindExternalFile(const std::string& path, const std::string& soundId, const std::string& displayName,
                          float difficulty);

    const std::string& Id() const { return authored.id.empty() ? name : authored.id; }
    const std::string& DisplayNameKey() const { return authored.displayNameKey; }
    const std::string& FallbackDisplayName() const { return authored.displayName; }
    float Difficulty() const { return authored.difficulty; }        // 0 to 1
    float RecordSeconds() const { return authored.recordSeconds; }  // when the reference's samples are missing
    const SharedPictureRef& Image() const { return authored.image; }
    void SetImage(SharedPictureRef image) { authored.image = std::move(image); }
    const std::string& LentPackName() const { return lentPackName; }
    const std::string& LentWorkshopId() const { return lentWorkshopId; }

    // A folder's sound is decoded on first use; one that fails is not tried again.
    AudioClipRef ReferenceClip();
    bool HasFailed() const { return externalFailed; }
    // Has a worker decode it before that: a large one takes a second. False while the worker is at it.
    bool IsLoadedAhead();
    void LetGo();  // of what was decoded, which may be megabytes: the next use reads the file again
    // The same for a short listen: read anew, kept by nobody. None, with the reason, when there is nothing to hear. Any
    // thread may call it.
    AudioSamplesRef Read(std::string* problem = nullptr) const;
    float ReferenceLength() const;  // seconds of a built-in clip, else 0
    bool IsPlayable() const { return authored.clip || !externalFile.empty(); }

private:
    struct Loaded {
        AudioClipRef clip;
        std::string problem;  // without a clip
    };
    Loaded LoadFile() const;
    AudioClipRef LoadExternal();
    std::string name;
    Authored authored;
    std::string externalFile;
    AudioClipRef externalClip;
    bool externalFailed = false;
    WorkerTask<Loaded> loading;
    std::string lentPackName, lentWorkshopId;
};

}  // namespace tovrik
