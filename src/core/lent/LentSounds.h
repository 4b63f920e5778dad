// Round sounds that the host lends to guests who cannot fetch the pack themselves: phones at a desktop's table, and
// everyone for packs of the outside sound service. A lent sound travels as one record, with its audio and a small
// picture, and lives in memory until the next game.
#pragma once
#include <cstdint>
#include <span>
#include <string>

#include "audio/AudioSamples.h"
#include "engine/base/Files.h"
#include "engine/scene/Event.h"
#include "themes/SoundReference.h"

namespace tovrik {

class LentSounds {
public:
    static constexpr std::int32_t Format = 2;  // of the record
    static constexpr int SendRate = 22'050;    // Hz, at most
    static constexpr int ThumbnailSide = 256;  // pixels, the longer side
    static constexpr int MostSounds = 20;      // kept at a time: twice what the longest game draws

    // Who lends what, seen from this device.
    static bool AtTableAsGuest();
    static bool AtPcTable();  // a guest at a table hosted on a desktop
    static bool IsLendable(const std::string& workshopId);
    static bool IsLentToEveryone(const std::string& workshopId);  // a pack of the outside sound service
    static bool LentHere(const std::string& workshopId);

    // Host: the record of a sound as it will be played. Empty without audio; picture and sound image may be missing.
    // Any thread may call it.
    static ByteList Pack(const SoundReferenceRef& sound, const std::string& packName, const std::string& packWorkshopId,
                         const AudioSamplesRef& reference, const SharedPictureRef& picture);

    // Guest: registers the sound of a record, in place of an earlier one of its id. What is broken, longer than a take
    // may be, one too many or not to be lent here is refused with a warning.
    static void Accept(std::span<const std::uint8_t> payload);
    static SoundReferenceRef Find(const std::string& soundId);
    static int Count();
    static void Clear();            // raises nothing; whoever still plays a sound keeps it
    static inline Event<> Changed;  // after each accepted record

    static void ResetState();
};

}  // namespace tovrik
