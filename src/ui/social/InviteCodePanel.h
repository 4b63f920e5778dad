// InviteCodePanel: the player's own invitation code, to share with friends, and the place for the one a friend has
// sent.
#pragma once
#include <cstdint>
#include <string>

#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

class Button;
class InputField;
class Label;
enum class RedeemResult : std::uint8_t;

class InviteCodePanel final : public OverlayPanel<InviteCodePanel> {
public:
    static constexpr int SortingOrder = 29750;
    static constexpr std::size_t CodeLength = 6;
    InviteCodePanel() : OverlayPanel({.order = SortingOrder, .window = {900, 860}}) {}
    static void Open() { Show(); }
    static void OpenReferral();  // how this build invites friends

private:
    void Build() override;
    void ShowTexts() override;
    void Opened() override;
    void ShowButtons();
    void SetBusy(bool isBusy);
    void Fetch();
    void Share();
    void Redeem();
    std::string TextOf(RedeemResult result) const;

    Label *inviteBody = nullptr, *codeLabel = nullptr, *inviteStatus = nullptr;
    Label *redeemBody = nullptr, *redeemStatus = nullptr;
    Button *shareButton = nullptr, *redeemButton = nullptr;
    InputField* codeField = nullptr;

    std::string owner;               // whose codes these are
    std::string code, redeemedCode;  // the player's own, and the friend's: empty until known, and while there is none
    int maxAgeDays = 7;              // an older account can't redeem a code
    bool busy = false;
};

}  // namespace tovrik
