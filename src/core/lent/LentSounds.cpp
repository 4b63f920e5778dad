#include "core/lent/LentSounds.h"

#include <algorithm>
#include <map>

#include "audio/AudioSampleUtils.h"
#include "audio/TakeCodec.h"
#include "engine/base/Binary.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "networking/NetworkService.h"
#include "networking/online/RoomPlatformCode.h"
#include "themes/VoicyLibrary.h"

namespace tovrik {

namespace {

constexpr std::size_t MaxIdLength = 128;  // UTF-16 units
constexpr int ThumbnailQuality = 70;
// Hosts send at most ThumbnailSide; a picture far beyond it only costs memory.
constexpr int LargestAcceptedSide = 4 * LentSounds::ThumbnailSide;

std::map<std::string, SoundReferenceRef> sounds;  // by id

ByteList Thumbnail(const SharedPictureRef& picture) {
    const auto [width, height] = picture ? picture->Size() : PictureSize{};
    if (width <= 0 || height <= 0) return {};
    const float scale = std::min(1.0F, float(LentSounds::ThumbnailSide) / float(std::max(width, height)));
    const auto scaled = [&](int side) { return std::max(1, RoundToInt(scale * float(side))); };
    ByteList file = PictureCodec::EncodeJpeg(PictureCodec::Scaled(picture->Decode(), scaled(width), scaled(height)),
                                             ThumbnailQuality);
    if (file.empty()) Log::Warning("[Pret] Vignette illisible, le son part sans : image indechiffrable");
    return file;
}

SharedPictureRef ReadThumbnail(std::span<const std::uint8_t> file) {
    const auto size = PictureCodec::Measure(file);
    if (!size || std::max(size->width, size->height) > LargestAcceptedSide) return nullptr;
    return SharedPicture::FromBytes({file.begin(), file.end()});
}

// Hosts are outside: what is too long, or finer than what they send, isn't even decoded.
AudioSamplesRef Decode(std::span<const std::uint8_t> take) {
    constexpr auto mostSamples = std::size_t(AudioSampleUtils::LongestPeerTakeSeconds) * LentSounds::SendRate;
    const bool isTooLong = TakeCodec::Seconds(take) > AudioSampleUtils::LongestPeerTakeSeconds;
    if (isTooLong || take.size() > TakeCodec::HeaderBytes + mostSamples / 2) return nullptr;
    return AudioSampleUtils::AcceptPeerSound(TakeCodec::Decode(take));
}

// Views into the bytes of a record.
struct Record {
    std::string id, name, packName, packWorkshopId;
    std::span<const std::uint8_t> audio, picture;
};

// What follows the version. Empty, or why it cannot be read.
std::string Read(BinaryReader& reader, Record& record) {
    record.id = reader.Text();
    record.name = reader.Text();
    record.packName = reader.Text();
    record.packWorkshopId = reader.Text();
    const std::int32_t audioLength = reader.Int32();
    if (audioLength < 0) return "longueur de son negative";
    record.audio = reader.Bytes(static_cast<std::size_t>(audioLength));
    const std::int32_t pictureLength = reader.Int32();
    if (reader.HasFailed()) return "enregistrement coupe";
    if (pictureLength < 0) return "longueur d'image negative";
    const auto wanted = static_cast<std::size_t>(pictureLength);
    if (wanted <= reader.Left()) record.picture = reader.Bytes(wanted);  // a sound is worth having without its picture
    return {};
}

}  // namespace

bool LentSounds::AtTableAsGuest() {
    const INetworkService* network = NetworkServices::Current();
    return network && !network->IsHost() && !network->SessionName().empty();
}

bool LentSounds::AtPcTable() {
    return AtTableAsGuest() && !RoomPlatformCode::ForSessionName(NetworkServices::Current()->SessionName());
}

bool LentSounds::IsLendable(const std::string& workshopId) {
    return !workshopId.empty() && !VoicyLibrary::IsPackId(workshopId);
}

bool LentSounds::IsLentToEveryone(const std::string& workshopId) { return VoicyLibrary::IsPackId(workshopId); }

bool LentSounds::LentHere(const std::string& workshopId) {
    return IsLentToEveryone(workshopId) ? AtTableAsGuest() : IsLendable(workshopId) && AtPcTable();
}

ByteList LentSounds::Pack(const SoundReferenceRef& sound, const std::string& packName,
                          const std::string& packWorkshopId, const AudioSamplesRef& reference,
                          const SharedPictureRef& picture) {
    if (!sound || !reference || reference->IsEmpty()) return {};
    const ByteList audio = TakeCodec::Encode(
        reference->SampleRate() > SendRate ? AudioSampleUtils::Resample(reference, SendRate) : reference);
    const ByteList thumbnail = Thumbnail(picture);
    BinaryWriter record;
    record.Int32(Format);
    record.Text(sound->Id());
    record.Text(sound->FallbackDisplayName());
    record.Text(packName);
    record.Text(packWorkshopId);
    record.Int32(static_cast<std::int32_t>(audio.size()));
    record.Bytes(audio);
    record.Int32(static_cast<std::int32_t>(thumbnail.size()));
    record.Bytes(thumbnail);
    return record.Take();
}

void LentSounds::Accept(std::span<const std::uint8_t> payload) {
    BinaryReader reader(payload);
    const std::int32_t version = reader.Int32();
    if (!reader.HasFailed() && version != Format) {
        Log::Warning(tovrik::Format("[Pret] Son prete au format {0}, attendu {1} : ignore.", version, Format));
        return;
    }
    Record record;
    if (const std::string problem = Read(reader, record); !problem.empty()) {
        Log::Warning("[Pret] Son prete illisible : " + problem);
        return;
    }
    const std::string& id = record.id;
    if (id.empty() || Utf16Length(id) > MaxIdLength) {
        Log::Warning("[Pret] Son prete sans identifiant lisible : ignore.");
        return;
    }
    if (!AtPcTable() && !(AtTableAsGuest() && IsLentToEveryone(record.packWorkshopId))) {
        Log::Warning("[Pret] Son prete '" + id + "' (pack " + record.packWorkshopId +
                     ") recu alors que rien ne doit etre prete ici : ignore.");
        return;
    }
    if (Count() >= MostSounds && !sounds.contains(id)) {
        Log::Warning("[Pret] Son '" + id + "' de trop : ignore.");
        return;
    }
    const AudioSamplesRef audio = Decode(record.audio);
    if (!audio || audio->IsEmpty()) {
        Log::Warning("[Pret] Son '" + id + "' illisible : ignore.");
        return;
    }
    sounds[id] = SoundReference::CreateLent(id, record.name, record.packName, record.packWorkshopId,
                                            audio->ToClip("Lent_" + id), ReadThumbnail(record.picture));
    Log::Info(tovrik::Format("[Pret] Son '{0}' recu de l'hote ({1} Ko, ", id, payload.size() / 1024) +
              tovrik::Format("{0:0.0} s). {1} son(s) prete(s).", audio->Duration(), Count()));
    Changed.Raise();
}

SoundReferenceRef LentSounds::Find(const std::string& soundId) {
    const auto found = sounds.find(soundId);
    return found == sounds.end() ? nullptr : found->second;
}

int LentSounds::Count() { return static_cast<int>(sounds.size()); }
void LentSounds::Clear() { sounds.clear(); }

void LentSounds::ResetState() {
    Clear();
    Changed.Clear();
}

}  // namespace tovrik
