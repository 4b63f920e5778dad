// Where the repository lies, for tests that read its files.
#pragma once
#include "engine/base/Files.h"

namespace tovrik {
Path RepositoryRoot();
}
