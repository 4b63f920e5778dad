#include "engine/base/Memory.h"

#include <cstdlib>  // tells whose C library it is

#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace tovrik {

void Memory::ReturnLargeOnes() {
#ifdef __GLIBC__
    constexpr int largeBytes = 1024 * 1024;
    mallopt(M_MMAP_THRESHOLD, largeBytes);
    mallopt(M_TRIM_THRESHOLD, largeBytes);
#endif
}

void Memory::ReturnAll() {
#ifdef __GLIBC__
    malloc_trim(0);
#endif
}

}  // namespace tovrik
