// PopupQueue: what wants the player's attention in the menu opens one after the other, and never above a wall, the
// loading overlay, the dialog or the announcement.
#pragma once
#include <deque>
#include <functional>
#include <string>

#include "engine/scene/PersistentSingleton.h"

namespace tovrik {

enum class PopupTurn : std::uint8_t {
    Wait,    // due, but it can't open yet: ask again
    Skip,    // no longer due
    Opened,  // it is up: the next one waits until it has closed
};

class PopupQueue final : public PersistentSingleton<PopupQueue> {
public:
    static constexpr double ReadyGiveUpSeconds = 20, BreathSeconds = 0.35;

    // `tryOpen` opens the popup itself, and says so only if it is really up. Either missing: ignored. The name is for
    // the log.
    static void Enqueue(const std::string& name, std::function<PopupTurn()> tryOpen, std::function<bool()> isOpen);
    static bool Busy() { return showing || !waiting.empty(); }
    static void ResetState();

private:
    struct Request {
        std::string name;
        std::function<PopupTurn()> tryOpen;
        std::function<bool()> isOpen;
        std::string scene;
        double headSince = -1;  // when it was first tried; below 0: it wasn't
    };
    void OnSingletonAwake() override { node->name = "[PopupQueue]"; }
    void Frame() override;
    static bool IsHeld();
    static void TryHead();

    static inline std::deque<Request> waiting;
    static inline std::function<bool()> isShownOpen;
    static inline bool showing = false;
    static inline double breathUntil = 0;
};

}  // namespace tovrik
