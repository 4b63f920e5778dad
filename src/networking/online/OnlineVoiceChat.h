// The voice chat of online games: which microphone it takes, who is let through, and how loud everyone is heard.
#pragma once
#include <memory>
#include <vector>

#include "engine/net/VoiceChat.h"
#include "engine/scene/Objects.h"
#include "engine/sound/AudioSource.h"
#include "networking/VoiceServices.h"
#include "networking/online/TovrikVoiceClient.h"
#include "networking/online/VoiceGate.h"

namespace tovrik {

class OnlineVoiceChat final : public Component, public IVoiceChat {
public:
    explicit OnlineVoiceChat(VoiceChat::Thread thread = VoiceChat::Thread::Own) : voices(thread) {}

    // The voices follow the session of this runner. Detach before it is destroyed. None: nobody will be heard.
    void AttachClient(std::shared_ptr<IRelays> relays, const Runner* runner);
    void DetachClient();

    bool IsAvailable() const override { return client; }
    bool Transmitting() const override { return transmitting; }
    void SetTransmitting(bool on) override;
    bool HoldsMicrophone() const override { return holdsMicrophone; }
    void SetHoldsMicrophone(bool on) override;
    bool Listening() const override { return listening; }
    void SetListening(bool on) override;
    int LocalPlayerIndex() const override { return localPlayerIndex; }
    void SetLocalPlayerIndex(int rank) override;
    bool IsSpeaking(int rank) const override;
    float MicLevel() const override;

    VoiceChat& Voices() { return voices; }

private:
    struct Speaker {
        std::shared_ptr<VoiceSpeaker> voice;
        Ref<AudioSource> source;
    };
    void Created() override;
    void Frame() override;
    void ApplyTransmitting();
    void ApplyCapture();
    void ApplyListening();
    void ApplySensitivity();
    void ApplyPreferredDevice();
    void FollowMicrophones();
    void ApplySettings();  // hands the present state to the voice thread
    void OnSpeakerLinked(const std::shared_ptr<VoiceSpeaker>& voice);
    void OnSpeakerLeft(const std::shared_ptr<VoiceSpeaker>& voice);
    static int RankOf(const VoiceSpeaker& voice);
    static std::string PlayerIdOf(const VoiceSpeaker& voice);

    std::vector<Speaker> speakers;
    const std::shared_ptr<VoiceGate> gate = std::make_shared<VoiceGate>();
    std::shared_ptr<IRelays> relays;  // must outlive the voices, whose connection is theirs
    VoiceChat voices;
    Ref<TovrikVoiceClient> client;
    std::string device;
    bool transmitting = false, listening = true, holdsMicrophone = false;
    int localPlayerIndex = -1;
    double nextLook = 0;
};

}  // namespace tovrik
