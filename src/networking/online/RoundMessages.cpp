/*
 * Turns round messages into bytes and back. Each writer puts its fields down in a fixed order and
 * the matching reader takes them in that same order, so the two change together. Readers answer
 * nothing for a body that is too short. The audio of a take passes through them untouched: Pack
 * and Unpack are steps of their own, before writing and after reading.
 */
#include "networking/online/RoundMessages.h"

#include "audio/AudioSampleUtils.h"
#include "audio/TakeCodec.h"
#include "audio/WavCodec.h"
#include "engine/base/Binary.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"

namespace tovrik {

ByteList RoundMessages::WriteTake(const Take& take) {
    BinaryWriter out;
    out.Int32(take.token);
    out.Int32(take.round);
    out.Bytes(take.audio);
    return out.Take();
}

std::optional<RoundMessages::Take> RoundMessages::TryReadTake(Body body) {
    BinaryReader in(body);
    Take take;
    take.token = in.Int32();
    take.round = in.Int32();
    if (in.HasFailed() || take.token < 0 || take.round < 0) return {};
    // No length is written: whatever follows the two numbers is the audio. A body of 108 bytes
    // holds 100 of it, one of 8 a silent take.
    take.audio = in.Bytes(in.Left());
    return take;
}

ByteList RoundMessages::Pack(Body wav) {
    if (wav.empty()) return {};
    if (ByteList packed = TakeCodec::Encode(WavCodec::Decode(wav)); !packed.empty()) return packed;
    Log::Warning("[Reseau] Prise illisible a la compression : elle part en WAV brut.");
    return {wav.begin(), wav.end()};
}

ByteList RoundMessages::Unpack(Body audio) {
    // Pack may have sent either form, so the bytes themselves must tell which one came.
    if (!TakeCodec::Looks(audio)) {
        const AudioSamplesRef samples = WavCodec::Decode(audio);
        if (!samples || AudioSampleUtils::AcceptPeerTake(samples)) return {audio.begin(), audio.end()};
        Log::Warning(Format("[Reseau] Prise WAV refusee ({0} octets) : elle est comptee absente.", audio.size()));
        return {};
    }
    const AudioSamplesRef samples = AudioSampleUtils::AcceptPeerTake(TakeCodec::Decode(audio));
    if (samples) return WavCodec::Encode(samples);
    Log::Warning(Format("[Reseau] Prise compacte illisible ({0} octets) : elle est comptee absente.", audio.size()));
    return {};
}

ByteList RoundMessages::WriteScore(const Score& score) {
    BinaryWriter out;
    for (const int value : {score.token, score.round, score.finalScore, score.performance}) out.Int32(value);
    return out.Take();
}

std::optional<RoundMessages::Score> RoundMessages::TryReadScore(Body body) {
    BinaryReader in(body);
    Score score;
    score.token = in.Int32();
    score.round = in.Int32();
    score.finalScore = in.Int32();
    if (in.HasFailed()) return {};
    // The last field may be absent: a body of 12 bytes leaves performance at -1, one of 16 sets
    // it.
    if (in.Left() >= sizeof(std::int32_t)) score.performance = in.Int32();
    return score;
}

ByteList RoundMessages::WriteRoundSounds(const RoundSounds& sounds) {
    BinaryWriter out;
    out.Int32(sounds.seed);
    out.Int32(static_cast<std::int32_t>(sounds.ids.size()));
    for (const std::string& id : sounds.ids) out.Text(id);
    return out.Take();
}

std::optional<RoundMessages::RoundSounds> RoundMessages::TryReadRoundSounds(Body body, std::string& problem) {
    BinaryReader in(body);
    RoundSounds sounds;
    sounds.seed = in.Int32();
    const int count = in.Int32();
    // Checked before the loop, so that a wrong count can't make it gather more than
    // MostRoundSounds texts.
    if (count < 0 || count > MostRoundSounds) {
        problem = Format("compte de sons hors bornes ({0})", count);
        return {};
    }
    for (int i = 0; i < count && !in.HasFailed(); ++i) sounds.ids.push_back(in.Text());
    // The text whose reading failed was already added, so the whole list is dropped, not only its
    // end.
    if (!in.HasFailed()) return sounds;
    problem = "message tronque";
    return {};
}

}  // namespace tovrik
