// PlayerReportPanel: tells the moderators about another player, with a reason and the reporter's own words. Whoever is
// a moderator can also suspend that player on the spot.
#pragma once
#include <array>
#include <optional>
#include <string>

#include "ui/social/ReportCategories.h"
#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

class Button;
class InputField;
class Label;

class PlayerReportPanel final : public OverlayPanel<PlayerReportPanel> {
public:
    static constexpr int SortingOrder = 29760;
    static constexpr std::array BanMinutes{60, 24 * 60, 7 * 24 * 60};
    static constexpr std::size_t MostUnits = 300;  // of the message
    PlayerReportPanel() : OverlayPanel({.order = SortingOrder, .window = {760, 800}}) {}

    static void Open(const std::string& accountId, const std::string& playerName);

    // Whether there is an account to report, and one to report from.
    static bool CanReport(const std::string& accountId);
    static bool IsPlayerId(std::string_view id) { return IsSteamId(id) || IsMobileId(id); }
    static bool IsSteamId(std::string_view id);   // of desktops
    static bool IsMobileId(std::string_view id);  // of phones

private:
    struct Target {
        std::string id, name;
    };
    void Build() override;
    void ShowTexts() override;
    void Opened() override;

    void Choose(ReportCategory reason);
    void ShowChoice();
    void ShowModeration();
    void Tell(const std::string& text, Colour colour);
    void Send();
    void AskToBan(int minutes);
    void Ban(int minutes);

    Target target;
    std::optional<ReportCategory> chosen;
    bool isSending = false, isBanning = false;

    Label *title = nullptr, *status = nullptr;
    std::array<Button*, 3> reasons{}, bans{};  // in the order of ReportCategory, and of BanMinutes
    InputField* message = nullptr;
    Button* send = nullptr;
    Rect* moderation = nullptr;
};

}  // namespace tovrik
