#pragma once

// Where the memory of images comes from. The engine hands in its pools before the first image is made; image tools on
// their own use the heap.

#include <cstddef>

struct ImageStorage {
    void* (*take)(size_t size); // not cleared; never null
    void (*giveBack)(void*);
};
ImageStorage& imageStorage();
