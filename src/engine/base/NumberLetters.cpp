#include "engine/base/NumberLetters.h"

#include <unicode/uchar.h>

namespace tovrik {

bool IsNumber(char32_t letter) { return (U_GET_GC_MASK(UChar32(letter)) & U_GC_N_MASK) != 0; }

}  // namespace tovrik
