// Players of a room whose own id hasn't arrived yet go by this prefix and the number of their connection. No account's
// id begins with it.
#pragma once
#include <string_view>

namespace tovrik {

inline constexpr std::string_view ProvisionalIdPrefix = "peer-";

}  // namespace tovrik
