// A relay on this machine, for pages that need one where the deployment names none. The first window starts it, and it
// ends with that one; the others find it running and join it.
#pragma once

namespace tovrik {

void UseLocalRelay();

}  // namespace tovrik
