// Which seasonal look the interface wears: the one the server names, or the Halloween one while that event is open.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/scene/Event.h"

namespace tovrik {

class SeasonalSkinChoice {
public:
    static constexpr std::string_view ColumnKey = "ui_skin", CamelKey = "uiSkin";
    static constexpr std::string_view None = "none";  // the baseline look, even during the event
    static constexpr std::string_view Halloween = "halloween";

    static const std::string& Active() { return active; }  // the id of a look; empty: the baseline
    static const std::optional<std::string>& Forced() { return forced; }
    static inline Event<> Changed;

    static void Install();  // follows the Halloween event from now on; second phase of the launch
    static void Apply(std::string_view raw);
    static void Resolve();
    static void NotifyEdited() { Changed.Raise(); }  // the look itself has changed: repaint
    static void ForceForTesting(std::optional<std::string_view> id);
    static void ResetState();

private:
    static inline std::string atServer, active;
    static inline std::optional<std::string> forced;
    static inline Subscription halloween;
};

}  // namespace tovrik
