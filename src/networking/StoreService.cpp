#include "networking/StoreService.h"

#include "core/native/MobileStorePage.h"

namespace tovrik {

void StoreServices::OpenReviewPage() {
    if (Available()) installed->OpenReviewPage();
}

void StoreServices::OpenGamePage() {
    if (installed)
        installed->OpenGamePage();
    else
        MobileStorePage::Open();
}

}  // namespace tovrik
