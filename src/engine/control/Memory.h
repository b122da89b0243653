#pragma once

// The engine's memory: general blocks and named pools with a lifetime.

#include <cstddef>

namespace Lifetime {
enum { Persistent = 0x1, Page = 0x2, Recognition = 0x4, Document = 0x8, Format = 0x20, Language = 0x200 };
}

// Without memory the allocating functions throw EngineFatalError; they never return null.
void* Mem_Alloc(size_t);
void* Mem_Calloc(size_t count, size_t size);
void Mem_Free(void*);
bool Mem_BudgetLow();
int Mem_LiveCountOfKind(int lifetimes);
void Mem_ResetKind(int lifetimes);
int Mem_CreatePool(const char* name, int lifetimes);
void* Mem_PoolAllocVar(int pool, size_t);
void Mem_PoolFree(int pool, void*);
// Records of one type. A reset of the pool's lifetime destroys what lives.
template<class T> struct RecordPool {
    int id;
    void create(const char* name, int lifetimes, int perBlock);
    T* take();
    void give(T*);
};
