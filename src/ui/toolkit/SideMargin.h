// How far from the screen's left and right edge the interface begins. The cameras of long phones look out there.
#pragma once

namespace tovrik {

float SideMargin();

}  // namespace tovrik
