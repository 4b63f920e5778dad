// ConfirmDialog: the one modal dialog. Every question, notice and invitation goes through it, and so do the walls that
// keep the player out. A new call takes the place of what is shown.
//
//     ConfirmDialog::Ask(T("shop.confirmTitle"), question, T("shop.buy"), "", [] { ... });
#pragma once
#include <string>

#include "engine/scene/Callback.h"
#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

class Button;
class Label;
class ScrollView;

class ConfirmDialog final : public OverlayPanel<ConfirmDialog> {
public:
    using Action = Callback<void()>;  // of a panel: WhileAlive(this, [this] { ... })
    static constexpr int SortingOrder = 29800;
    static constexpr float MinMessageHeight = 100;
    ConfirmDialog();

    // Empty captions read "yes" and "cancel" in the player's language. Actions may be none. A question is about what
    // lies behind it: where the scene changes, it counts as cancelled. Notices stay until they are read.
    static void Ask(const std::string& title, const std::string& message, const std::string& confirmCaption,
                    const std::string& cancelCaption, Action onConfirmed);
    static void Tell(const std::string& title, const std::string& message, const std::string& caption);
    // `onClosed` runs once, however it ends: after `onAccepted`, or when something else takes its place.
    static void Invite(const std::string& title, const std::string& message, const std::string& acceptCaption,
                       const std::string& laterCaption, Action onAccepted, Action onClosed);

    // Walls: their buttons act as often as they are pressed, and nothing closes them.
    static void Block(const std::string& title, const std::string& message, const std::string& leftCaption,
                      Action onLeft, const std::string& rightCaption, Action onRight);
    static void BlockOne(const std::string& title, const std::string& message, const std::string& caption,
                         Action onAction);
    static bool IsWallUp();

    // For what flies to the message. False, and both none, while the dialog isn't open.
    static bool TryGetMessageAnchor(Rect*& root, Rect*& message);

    struct Content {
        std::string title, message, confirmCaption, cancelCaption;
        Action onConfirmed{}, onRefused{}, onDismissed{};  // refused: for walls
        bool isNotice = false;                             // one button
        bool isPositive = false;                           // confirming is green instead of red
        bool isWall = false;
        bool endsWithScene = false;
    };
    void Show(Content content);

private:
    using OverlayPanel::Close;  // not from outside: whoever was promised an answer gets it
    void Build() override;
    void Escaped() override;
    void ScreenChanged() override { FitMessage(); }
    void FitMessage();
    void Confirm();
    void Cancel();
    void Release();

    Label *titleLabel = nullptr, *messageLabel = nullptr;
    ScrollView* messageArea = nullptr;
    Button *confirmButton = nullptr, *cancelButton = nullptr;
    Content shown;
    Ref<Node> scene;  // in which it was opened
    long showings = 0;
};

}  // namespace tovrik
