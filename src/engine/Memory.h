#pragma once

// The engine's memory: general blocks and named pools with a lifetime.

#include <cstddef>
#include <cstdint>
#include <new>
#include <type_traits>
#include <utility>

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

// A further pool whose elements each have a size. 0: there is no room for one more.
int Mem_CreatePool(const char* name, int lifetimes);
void* Mem_PoolAllocVar(int pool, size_t);
void Mem_PoolFree(int pool, void*);

template<class T> void Mem_Delete(T* object) {
    if (!object) return;
    object->~T();
    Mem_Free(object);
}

int Mem_CreateRecordPool(const char* name, int lifetimes, size_t size, int perBlock, void (*destroy)(void*));
void* Mem_TakeRecord(int pool);

// Records of one type. A reset of the pool's lifetime destroys what lives.
template<class T> struct RecordPool {
    int id;
    void create(const char* name, int lifetimes, int perBlock) {
        void (*destroy)(void*) = nullptr;
        if constexpr (!std::is_trivially_destructible_v<T>)
            destroy = [](void* record) { static_cast<T*>(record)->~T(); };
        id = Mem_CreateRecordPool(name, lifetimes, sizeof(T), perBlock, destroy);
    }
    T* take() { return new (Mem_TakeRecord(id)) T{}; }
    void give(T* record) { Mem_Delete(record); }
};

template<class T, class... Arguments> T* Mem_New(Arguments&&... arguments) {
    void* memory = Mem_Alloc(sizeof(T));
    try {
        return new (memory) T{std::forward<Arguments>(arguments)...};
    } catch (...) {
        Mem_Free(memory);
        throw;
    }
}
