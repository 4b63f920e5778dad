// The platform's store pages.
#pragma once
#include "networking/ServiceHolder.h"

namespace tovrik {

class IStoreService : public HeldService<IStoreService> {
public:
    virtual bool IsAvailable() const = 0;
    virtual void OpenReviewPage() = 0;
    virtual void OpenGamePage() = 0;
};

class StoreServices : public ServiceHolder<IStoreService> {
public:
    static void OpenReviewPage();  // nothing without a store
    static void OpenGamePage();    // the phone's store page without one
};

}  // namespace tovrik
