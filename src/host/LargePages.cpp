#include "host/LargePages.h"

#include <cstdint>
#include <cstdlib>
#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

void hostara::growHeapInLargePages() {
    constexpr size_t largePage = 2 << 20, reserve = 16 << 20, gap = 1 << 20;
    // Images of pages come and go: by default each would be mapped and cleared anew.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 64 << 20);
    mallopt(M_TOP_PAD, reserve);
    const auto end = reinterpret_cast<uintptr_t>(sbrk(0)), start = (end + gap + largePage - 1) / largePage * largePage;
    sbrk(intptr_t(start - gap - end));
    // Memory that is never used, up to where the large pages start.
    [[maybe_unused]] static void* volatile filling = std::malloc(gap - 4096);
    madvise(reinterpret_cast<void*>(start), reserve, MADV_HUGEPAGE);
}
