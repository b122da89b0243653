#pragma once

namespace hostara {

// For the start of a host program, before it has threads: the heap grows in large pages from here on. Much of the time
// of a short run goes into the kernel's work for each small page of memory that is touched first. Where the system has
// no large pages, nothing changes.
void growHeapInLargePages();

}
