// The platform's store pages.
#pragma once
#include <memory>

namespace tovrik {

class IStoreService {
public:
    virtual ~IStoreService() = default;
    virtual bool IsAvailable() const = 0;
    virtual void OpenReviewPage() = 0;
    virtual void OpenGamePage() = 0;
};

class StoreServices {
public:
    static IStoreService* Current() { return installed.get(); }
    static void Set(std::shared_ptr<IStoreService> service) { installed = std::move(service); }
    static bool Available() { return installed && installed->IsAvailable(); }
    static void OpenReviewPage();  // nothing without a store
    static void OpenGamePage();    // the phone's store page without one

private:
    static inline std::shared_ptr<IStoreService> installed;
};

}  // namespace tovrik
