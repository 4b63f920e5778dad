#pragma once

#include <string>

namespace tovrik {

// The flag that a line of flags.txt describes, as an SVG document; without shapes a plate with the country's letters.
std::string DescribeFlag(const std::string& line);
// Where the country is not known.
std::string DescribeUnknownFlag();

}  // namespace tovrik
