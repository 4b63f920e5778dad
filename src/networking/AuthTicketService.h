// Login tickets of the platform. Phones have none: callers then use the account's own credentials.
#pragma once
#include <functional>
#include <memory>
#include <string>

namespace tovrik {

class IAuthTicketService {
public:
    virtual ~IAuthTicketService() = default;
    virtual bool IsAvailable() const = 0;
    // `identity` names the service the ticket is meant for. An empty ticket is a failure.
    virtual void RequestTicket(const std::string& identity, std::function<void(const std::string& ticket)> done) = 0;
};

class AuthTicketServices {
public:
    static IAuthTicketService* Current() { return installed.get(); }
    static void Set(std::shared_ptr<IAuthTicketService> service) { installed = std::move(service); }
    static bool Available() { return installed && installed->IsAvailable(); }
    static void RequestTicket(const std::string& identity, std::function<void(const std::string& ticket)> done) {
        if (Available())
            installed->RequestTicket(identity, std::move(done));
        else if (done)
            done("");
    }

private:
    static inline std::shared_ptr<IAuthTicketService> installed;
};

}  // namespace tovrik
