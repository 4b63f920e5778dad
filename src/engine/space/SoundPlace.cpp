/*
 * Tells the source where its node lies as seen from the main camera's node; without a camera or
 * source, nothing changes.
 */
#include "engine/space/SoundPlace.h"

#include "engine/scene/Transform.h"
#include "engine/sound/AudioSource.h"
#include "engine/space/Camera.h"

namespace tovrik {

void SoundPlace::Follow() const {
    const Camera* listener = Camera::Main();
    if (!listener || !source) return;
    const Vec3 place = listener->node->Transform().World().In(node->Transform().WorldPosition());
    source->SetPlace(place.x, place.y, place.z);
}

}  // namespace tovrik
