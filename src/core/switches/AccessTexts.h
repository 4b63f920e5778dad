// What the explanations of access levels have in common.
#pragma once
#include <string>

namespace tovrik {

std::string WhyNoIdentity();  // for the log, in French; empty when the player has a platform identity

}  // namespace tovrik
