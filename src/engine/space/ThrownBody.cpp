#include "engine/space/ThrownBody.h"

#include "engine/scene/Transform.h"
#include "engine/scene/World.h"

namespace tovrik {

// With the mean of the velocities before and after, the path is the same at every frame rate.
void ThrownBody::Frame() {
    if (isFrozen) return;
    const float seconds = float(world->delta);
    const Vec3 before = velocity;
    velocity.y -= Gravity * seconds;
    node->Transform().SetWorldPosition(node->Transform().WorldPosition() + (before + velocity) * (seconds / 2));
}

}  // namespace tovrik
