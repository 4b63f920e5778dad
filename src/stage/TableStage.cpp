#include "stage/TableStage.h"

namespace tovrik {

void BuildTableStage(Node* scene, std::vector<CastMember> cast, const Look::Wall& wall, bool hasConfetti) {
    constexpr float aside = -Seats::Middle.x / PixelsPerMetre;
    BuildShow(scene, {.near = wall.near,
                      .far = wall.far,
                      .loudness = 0.5f,
                      .eye = {aside, 1.95f, -10.67f},
                      .eyeTo = {aside, 1.34f, 0},
                      .hasConfetti = hasConfetti,
                      .cast = std::move(cast)});
}

}  // namespace tovrik
