// Letters that are numbers of any kind: the digits of all scripts, and also such as ², ½ and Ⅷ.
#pragma once

namespace tovrik {

bool IsNumber(char32_t letter);

}  // namespace tovrik
