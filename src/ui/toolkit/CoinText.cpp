#include "ui/toolkit/CoinText.h"

#include "localization/Localized.h"

namespace tovrik {

std::string AmountText(int amount) { return Localized::Number("{0:N0}", amount); }

std::string CoinText(int amount) { return "<sprite name=\"rokibuck\"> " + AmountText(amount); }

}  // namespace tovrik
