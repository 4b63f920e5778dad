#include "tests/Root.h"

namespace tovrik {
Path RepositoryRoot() { return TOVRIK_ROOT; }
}  // namespace tovrik
