// Keeps the screen from sleeping: players listen and talk more than they touch.
#pragma once
#include "engine/scene/Component.h"

namespace tovrik {

class ScreenWake final : public Component {
public:
    static void Install();

private:
    void Created() override;
    static inline Ref<ScreenWake> instance;
};

}  // namespace tovrik
