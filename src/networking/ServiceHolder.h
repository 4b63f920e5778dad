// Where a service of the platform is installed, if there is one. Each kind has a holder of its own, derived from this.
#pragma once
#include <memory>

namespace tovrik {

template <class Service> class ServiceHolder {
public:
    static Service* Current() { return installed.get(); }
    static void Set(std::shared_ptr<Service> service) { installed = std::move(service); }
    static bool Available() { return installed && installed->IsAvailable(); }

protected:
    static inline std::shared_ptr<Service> installed;
};

}  // namespace tovrik
