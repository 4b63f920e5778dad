// The stage of the lobby: seats lie below their characters at any width of the screen, as it moves aside as far as they
// do.
#pragma once
#include "stage/ShowStage.h"
#include "ui/flow/Seats.h"
#include "ui/toolkit/Look.h"

namespace tovrik {

inline constexpr float PixelsPerMetre = 238;  // where the characters stand

void BuildTableStage(Node* scene, std::vector<CastMember> cast, const Look::Wall& wall = Look::Lagoon,
                     bool hasConfetti = false);

}  // namespace tovrik
