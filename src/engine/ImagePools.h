#pragma once

// Storage of images. It comes from the pool of the current level, and whoever drives the image code chooses that level.

#include <cstddef>

// From the longest-lived to the shortest-lived; Recognition stands alone.
namespace ImageLevel {
enum { Engine, Acquisition, Page, Run, Step, Recognition };
}

// Not cleared. Without memory it throws EngineFatalError.
void* Mem_AllocCurrent(size_t size);
// Gives the block back to the pool that it came from, whichever pool is the current one by now.
void Mem_FreeCurrent(void* block);

// Another level than these changes nothing; the pool that was current comes back in saved all the same.
void Mem_SelectPoolLevel(int level, int* saved);
int Mem_GetCurrentPool();
void Mem_SetCurrentPool(int pool);

// A pool for scratch work: everything allocated between push and pop is gone afterwards.
void Mem_PushStackPool(int* saved);
void Mem_PopStackPool(int saved);

// Empties a level and every shorter-lived one, the pushed pools too. Owners must have let go of their images before.
void Mem_ResetPoolLevel(int level);
int Mem_LiveCountOfLevel(int level); // blocks still held in that level alone

void Mem_CreateLevelPools();
void Mem_DestroyLevelPools();

// Makes a level current for as long as it lives.
class ImageLevelScope {
public:
    explicit ImageLevelScope(int level) { Mem_SelectPoolLevel(level, &saved); }
    ~ImageLevelScope() { Mem_SetCurrentPool(saved); }
    ImageLevelScope(const ImageLevelScope&) = delete;
    ImageLevelScope& operator=(const ImageLevelScope&) = delete;

private:
    int saved = 0;
};
