#include "engine/base/DataFolder.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "engine/base/Files.h"

namespace tovrik {

bool ClaimDataFolder() {
    const int file = open((Files::DataFolder() / "running").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (file < 0) return true;                             // a folder that can't be written to can't be spoilt either
    if (flock(file, LOCK_EX | LOCK_NB) == 0) return true;  // stays open, and held, as long as the program runs
    const bool isTaken = errno == EWOULDBLOCK;
    close(file);
    return !isTaken;
}

}  // namespace tovrik
