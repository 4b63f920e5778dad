#include "gallery/DialogPages.h"

#include "gallery/LookPages.h"
#include "gallery/SampleTexts.h"
#include "localization/Localized.h"
#include "ui/dialogs/ConfirmDialog.h"

namespace tovrik {

namespace {

std::string T(const char* key) { return Localized::Get(key); }

// Above the menu, as players see it.
void BuildMenuBelow(Node* scene) {
    LoadSampleTexts();
    BuildMenuScenePage(scene);
}

void BuildAskPage(Node* scene) {
    BuildMenuBelow(scene);
    ConfirmDialog::Ask(T("shop.confirmTitle"), Localized::Format("shop.confirmBuy", "Stella", 1200), T("shop.buy"), "",
                       {});
}

void BuildTellPage(Node* scene) {
    BuildMenuBelow(scene);
    ConfirmDialog::Tell(T("headphones.title"), T("headphones.message"), T("common.ok"));
}

void BuildInvitePage(Node* scene) {
    BuildMenuBelow(scene);
    ConfirmDialog::Invite(T("review.title"), T("review.body"), T("review.write"), T("review.later"), {}, {});
}

void BuildLongPage(Node* scene) {
    BuildMenuBelow(scene);
    std::string message;
    while (message.size() < 5000) message += T("popup.playtestMessage") + " ";
    ConfirmDialog::Ask(T("popup.playtestTitle"), message, T("update.discord"), "", {});
}

}  // namespace

std::vector<GalleryPage> DialogPages() {
    return {
        {"DialogAsk", BuildAskPage, 1.2},
        {"DialogTell", BuildTellPage, 1.2},
        {"DialogInvite", BuildInvitePage, 1.2},
        {"DialogLong", BuildLongPage, 1.2},
    };
}

}  // namespace tovrik
