// Playing alone: the daily challenge, the same for everybody on one day. The other kinds are still locked.
#pragma once
#include <cstdint>
#include <string>

#include "engine/base/DateTime.h"
#include "ui/flow/SoloLayout.h"
#include "ui/toolkit/UIScreen.h"

namespace tovrik {

class SoloScreen final : public UIScreen {
public:
    explicit SoloScreen(const Solo& look)
        : statusLabel(look.status),
          dailyButton(look.daily),
          asyncButton(look.duel),
          streakButton(look.streak),
          backButton(look.back) {}

    static std::int32_t SeedOf(DateTime moment);  // of its day in UTC

private:
    void Created() override;
    void Started() override;
    static void OnDaily();
    void Locked(const std::string& featureName);

    Label* const statusLabel;
    Button *const dailyButton, *const asyncButton, *const streakButton, *const backButton;
};

}  // namespace tovrik
