// Amounts of RokiBucks as the player's language writes them: to many, 12,480 is twelve and a half.
#pragma once
#include <string>

namespace tovrik {

std::string AmountText(int amount);
std::string CoinText(int amount);  // for marked-up texts: the coin, then the number

}  // namespace tovrik
