// Judging web addresses, with the very parser that will fetch them. The rest of it is in Http.h.
#pragma once
#include <string>
#include <string_view>

namespace tovrik {

bool IsLoopbackAddress(std::string_view url);
bool HaveSameOrigin(std::string_view a, std::string_view b);  // scheme, host and port
std::string UrlHost(std::string_view url);                    // lower-case; empty if it is no absolute address
// That of the last name in its path, lower-case and with its dot; empty if there is none.
std::string UrlExtension(std::string_view url);

}  // namespace tovrik
