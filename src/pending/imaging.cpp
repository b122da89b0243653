#include "engine/control/ImagePools.h"

#include <new>

// Until there are pools with levels, image storage comes from the C++ heap.
void* Mem_AllocCurrent(size_t size) { return ::operator new(size); }
void Mem_FreeCurrent(void* block) { ::operator delete(block); }
