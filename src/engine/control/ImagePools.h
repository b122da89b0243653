#pragma once

// Storage of images: blocks of the image pool of the current level.

#include <cstddef>

// Not cleared. Without memory it throws EngineFatalError.
void* Mem_AllocCurrent(size_t size);
// Gives the block back to the pool that it came from, whichever pool is the current one by now.
void Mem_FreeCurrent(void* block);
