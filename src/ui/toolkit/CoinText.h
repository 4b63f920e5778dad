// An amount of RokiBucks in a marked-up text: the coin, then the number.
#pragma once
#include "engine/base/Format.h"

namespace tovrik {

inline std::string CoinText(int amount) { return Format("{0} {1:N0}", "<sprite name=\"rokibuck\">", amount); }

}  // namespace tovrik
