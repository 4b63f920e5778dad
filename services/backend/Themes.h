// What other topics ask of the published packs.
#pragma once
#include <string>
#include <vector>

#include "services/backend/Store.h"

namespace tovrik::standin {

const DailyThemes& DailyThemesAt(Store& store);  // now: the same all day, others tomorrow

}  // namespace tovrik::standin
