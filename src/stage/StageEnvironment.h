// Chooses between the usual decor and the one of a Halloween night when the game's scene opens.
#pragma once
#include "engine/scene/Component.h"

namespace tovrik {

class StageEnvironment final : public Component {
public:
    Ref<Node> baseEnv, halloweenEnv;  // none: the children "BaseENV" and "HalloweenENV"

private:
    void Created() override;
};

}  // namespace tovrik
