#include "host/LargePages.h"

#include <cstdint>
#include <cstdlib>
#include <malloc.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <unistd.h>

#ifdef __SANITIZE_ADDRESS__ // has a heap of its own

void hostara::growHeapInLargePages() {}

#else

void hostara::growHeapInLargePages() {
    constexpr size_t largePage = 2 << 20, gap = 1 << 20;
    // Addresses are taken ahead, enough for the greys of a large scan in several stages,
    // unless they are scarce. Memory comes with their first use.
    rlimit addresses{};
    const bool isLimited = getrlimit(RLIMIT_AS, &addresses) != 0 || addresses.rlim_cur != RLIM_INFINITY;
    const int reserve = (isLimited ? 16 : 256) << 20;
    // Images of pages come and go: by default each would be mapped and cleared anew.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 256 << 20);
    mallopt(M_TOP_PAD, reserve);
    // Memory that is never used: the rest of the heap so far, and then all up to where the large pages start.
    const auto skip = [](size_t bytes) { [[maybe_unused]] void* volatile skipped = std::malloc(bytes); };
    constexpr size_t headers = 4096;
    if (const size_t rest = mallinfo2().keepcost; rest > headers) skip(rest - headers);
    const auto end = reinterpret_cast<uintptr_t>(sbrk(0)), start = (end + gap + largePage - 1) / largePage * largePage;
    sbrk(intptr_t(start - gap - end));
    skip(gap - headers);
    madvise(reinterpret_cast<void*>(start), size_t(reserve) - largePage, MADV_HUGEPAGE);
}

#endif
