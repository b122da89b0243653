#pragma once

// The memory manager as its start, its end and the owners of pools see it. Records and buffers need only Memory.h.

#include <cstddef>
#include <cstdint>
#include <functional>

// What becomes of a block of elements once none of them is in use
enum class EmptyBlock { Release, KeepLast, Keep };

struct PoolOptions {
    size_t elementSize = 0; // 0: every element has a size of its own
    int perBlock = 1;
    EmptyBlock emptyBlock = EmptyBlock::Release;
    bool mayReturnNull = false;       // without it no memory is a fatal error
    void (*destroy)(void*) = nullptr; // ends an element that still lives when its pool is reset
};

// A budget of -1 has no limit. Returns 0, or -100 for a reserve that is not below the budget.
int Mem_Startup(int64_t budget, int64_t reserve);
void Mem_FreeArenas(); // no pool may hold persistent blocks any more

int Mem_CreatePool(const char* name, int lifetimes, const PoolOptions&); // 0: no room for a further pool
void* Mem_PoolAllocFixed(int pool);
void Mem_ResetPool(int pool); // everything in it is gone, the pool stays
void Mem_DestroyPool(int pool);
int Mem_LiveCount(int pool);
void Mem_ForEachElement(int pool, const std::function<void(void*)>& visit); // visit may free elements
bool Mem_IsPoolElement(const void*);

void Mem_DestroyKind(int lifetimes);
void Mem_ReleaseFreeBlocks(int lifetimes);
void Mem_DestroyAll();

void* Mem_AllocPersistent(size_t);
void* Mem_AllocNonFatal(size_t);                              // null without memory
void* Mem_Realloc(void*, size_t);                             // only for blocks of more than 24 bytes
void* Mem_Alloc2D(int rows, int columns, size_t elementSize); // zeroed; begins with a pointer to each row
bool Mem_CanAllocate(size_t);
