// The optional link between the player's account and Discord.
#pragma once
#include <memory>
#include <string>

#include "engine/scene/Event.h"

namespace tovrik {

class IDiscordService {
public:
    virtual ~IDiscordService() = default;
    virtual bool IsAvailable() const = 0;
    virtual bool IsBusy() const = 0;
    virtual std::string StatusKey() const = 0;  // the text that describes the link; empty when there is nothing to say
    Event<> StateChanged;
    virtual void Login() = 0;
    virtual void OpenServer() = 0;
    virtual void Verify() = 0;
    virtual void Unlink() = 0;  // on this device
};

class DiscordServices {
public:
    static IDiscordService* Current() { return installed.get(); }
    static bool Available() { return installed && installed->IsAvailable(); }
    static void Set(std::shared_ptr<IDiscordService> service) { installed = std::move(service); }

private:
    static inline std::shared_ptr<IDiscordService> installed;
};

}  // namespace tovrik
