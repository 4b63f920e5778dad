// Voice chat as the rules and screens see it.
#pragma once
#include "networking/ServiceHolder.h"

namespace tovrik {

class IVoiceChat : public HeldService<IVoiceChat> {
public:
    virtual bool IsAvailable() const = 0;
    virtual bool Transmitting() const = 0;
    virtual void SetTransmitting(bool on) = 0;
    virtual bool HoldsMicrophone() const = 0;  // the chat then supplies the level of the microphone
    virtual void SetHoldsMicrophone(bool on) = 0;
    virtual bool Listening() const = 0;
    virtual void SetListening(bool on) = 0;
    virtual int LocalPlayerIndex() const = 0;
    virtual void SetLocalPlayerIndex(int rank) = 0;
    virtual bool IsSpeaking(int rank) const = 0;
    virtual float MicLevel() const = 0;
};

class VoiceServices : public ServiceHolder<IVoiceChat> {
public:
    static IVoiceChat* Current() { return Available() ? installed : nullptr; }
    static void SetOpen(bool transmitting, bool listening) {
        if (IVoiceChat* chat = Current()) {
            chat->SetTransmitting(transmitting);
            chat->SetListening(listening);
        }
    }
};

}  // namespace tovrik
