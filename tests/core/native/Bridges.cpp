#include <gtest/gtest.h>

#include "core/Deployment.h"
#include "core/native/MobileStorePage.h"
#include "core/native/NativeReview.h"
#include "core/native/NativeShare.h"
#include "engine/base/Log.h"
#include "engine/device/AppPlatform.h"
#include "tests/FakeDevice.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

struct PhoneServices : CleanProcess {
    std::shared_ptr<FakeDevice> device = std::make_shared<FakeDevice>();
    LogCapture log;
    PhoneServices() { SetDevice(device); }
};

TEST_F(PhoneServices, ATextThatCannotBeSharedIsOnTheClipboard) {
    EXPECT_TRUE(NativeShare::ShareText("come", "Invite"));
    EXPECT_EQ(device->shared, std::vector<std::string>{"come"});
    EXPECT_EQ(device->clipboard, "");
    device->canShare = false;
    EXPECT_FALSE(NativeShare::ShareText("come and play"));
    EXPECT_EQ(device->clipboard, "come and play");
    EXPECT_TRUE(log.Has(LogLevel::Warning, "[Partage] Fenetre de partage Android impossible : "));
}

TEST_F(PhoneServices, AReviewIsAskedWhereThereIsAStore) {
    EXPECT_TRUE(NativeReview::Request());
    EXPECT_EQ(device->reviews, 1);
    device->canReview = false;
    EXPECT_FALSE(NativeReview::Request());
    EXPECT_TRUE(log.Has(LogLevel::Warning, "[Avis] Demande native Google Play impossible : "));
}

TEST_F(PhoneServices, TheStorePageIsThatOfTheBuild) {
    Deployment::SetForTests({.androidStorePageUrl = "https://android", .appleStorePageUrl = "https://apple"});
    MobileStorePage::Open();
    AppPlatform::IsApple = true;
    MobileStorePage::Open();
    AppPlatform::IsApple = AppPlatform::IsMobile = false;
    EXPECT_EQ(MobileStorePage::Url(), "");
    MobileStorePage::Open();
    EXPECT_EQ(device->opened, (std::vector<std::string>{"https://android", "https://apple"}));
}

}  // namespace
}  // namespace tovrik
