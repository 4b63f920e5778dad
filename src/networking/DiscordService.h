// The optional link between the player's account and Discord.
#pragma once
#include <string>

#include "engine/scene/Event.h"
#include "networking/ServiceHolder.h"

namespace tovrik {

class IDiscordService : public HeldService<IDiscordService> {
public:
    virtual bool IsAvailable() const = 0;
    virtual bool IsBusy() const = 0;
    virtual std::string StatusKey() const = 0;  // the text that describes the link; empty when there is nothing to say
    Event<> StateChanged;
    virtual void Login() = 0;
    virtual void OpenServer() = 0;
    virtual void Verify() = 0;
    virtual void Unlink() = 0;  // on this device
};

class DiscordServices : public ServiceHolder<IDiscordService> {};

}  // namespace tovrik
