#include "engine/Memory.h"

#include "engine/ArenaHeap.h"
#include "engine/EngineErrors.h"
#include "engine/EngineResult.h"
#include "engine/MemoryPools.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <new>
#include <utility>

// With a heap block for every element the sanitizers see each use after its end and each step outside.
#if defined(QUORVEX_HEAP_POOLS)
constexpr bool blockPerElement = true;
#else
constexpr bool blockPerElement = false;
#endif

namespace {

constexpr int poolSlots = 128; // slot 0 is never used: identifier 0 means no pool
constexpr size_t tinySize = 8, smallSize = 24;

struct Block;

// Stands before every element. It leads a living one to its block and a free one to the next free one.
struct alignas(16) ElementHeader {
    union {
        Block* block;
        ElementHeader* nextFree;
    };
};

struct BlockLinks {
    Block *next, *prev;
};

// The elements follow it.
struct alignas(16) Block {
    BlockLinks all, withRoom; // neighbours among the pool's blocks, and among those with a free element
    ElementHeader* firstFree;
    size_t bytes;
    int living, pool;
};

struct Pool {
    const char* name; // of a record pool
    bool inUse, isBeingVisited;
    int lifetimes;
    PoolOptions options;
    size_t stride;
    Block *blocks, *blocksWithRoom;
    int living;
};

struct MemoryState {
    bool started;
    int64_t budget, reserve, poolBytes;
    Pool pools[poolSlots];
    int tiny, small, transient, persistent, quietTransient;
    ArenaHeap arenas;
};

constinit MemoryState state{};

void link(Block*& first, Block* block, BlockLinks Block::*links) {
    block->*links = {first, nullptr};
    if (first) (first->*links).prev = block;
    first = block;
}

void unlink(Block*& first, Block* block, BlockLinks Block::*links) {
    auto [next, prev] = block->*links;
    if (next) (next->*links).prev = prev;
    if (prev)
        (prev->*links).next = next;
    else
        first = next;
}

ElementHeader* elementAt(Block* block, size_t stride, int index) {
    return reinterpret_cast<ElementHeader*>(reinterpret_cast<char*>(block + 1) + stride * index);
}

bool isPersistent(const Pool& pool) { return !blockPerElement && (pool.lifetimes & Lifetime::Persistent); }

Pool* livingPool(int id) { return id > 0 && id < poolSlots && state.pools[id].inUse ? &state.pools[id] : nullptr; }

int64_t usedBytes() { return state.poolBytes + int64_t(state.arenas.heldBytes()); }

Block* addBlock(Pool& pool, size_t stride) {
    const int count = pool.options.perBlock;
    size_t bytes;
    if (__builtin_mul_overflow(stride, size_t(count), &bytes) || __builtin_add_overflow(bytes, sizeof(Block), &bytes) ||
        bytes > size_t(std::numeric_limits<ptrdiff_t>::max()))
        return nullptr;
    void* memory = isPersistent(pool) ? state.arenas.take(bytes) : ::operator new(bytes, std::nothrow);
    if (!memory) return nullptr;
    if (!isPersistent(pool)) state.poolBytes += bytes;

    Block* block = new (memory) Block{{}, {}, nullptr, bytes, 0, int(&pool - state.pools)};
    for (int i = count; i-- > 0;) {
        ElementHeader* element = elementAt(block, stride, i);
        element->nextFree = block->firstFree;
        block->firstFree = element;
    }
    link(pool.blocks, block, &Block::all);
    link(pool.blocksWithRoom, block, &Block::withRoom);
    return block;
}

void releaseBlock(Pool& pool, Block* block) {
    unlink(pool.blocks, block, &Block::all);
    if (block->firstFree) unlink(pool.blocksWithRoom, block, &Block::withRoom);
    if (isPersistent(pool)) {
        state.arenas.give(block);
    } else {
        state.poolBytes -= block->bytes;
        ::operator delete(block);
    }
}

void* takeElement(Pool& pool, Block* block) {
    ElementHeader* element = block->firstFree;
    block->firstFree = element->nextFree;
    if (!block->firstFree) unlink(pool.blocksWithRoom, block, &Block::withRoom);
    element->block = block;
    block->living++;
    pool.living++;
    return element + 1;
}

void* takeFrom(Pool& pool, size_t stride) {
    Block* block = pool.blocksWithRoom;
    if (!block || !pool.options.elementSize) block = addBlock(pool, stride);
    if (block) return takeElement(pool, block);
    if (!pool.options.mayReturnNull) Eng_RaiseOutOfMemory();
    return nullptr;
}

bool mayRelease(const Pool& pool) {
    if (pool.isBeingVisited) return false;
    switch (blockPerElement ? EmptyBlock::Release : pool.options.emptyBlock) {
    case EmptyBlock::Release: return true;
    case EmptyBlock::KeepLast: return pool.living > 0;
    case EmptyBlock::Keep: return false;
    }
    return false;
}

void releaseEmptyBlocks(Pool& pool) {
    for (Block* block = pool.blocks; block;) {
        Block* next = block->all.next;
        if (!block->living) releaseBlock(pool, block);
        block = next;
    }
}

size_t strideOf(size_t elementSize) { return sizeof(ElementHeader) + (elementSize + 15) / 16 * 16; }

size_t checkedProduct(size_t a, size_t b) {
    size_t product;
    if (__builtin_mul_overflow(a, b, &product)) Eng_RaiseOutOfMemory();
    return product;
}

template<class Action> void forPoolsOfKind(int lifetimes, Action action) {
    for (int id = 1; id < poolSlots; id++)
        if (state.pools[id].inUse && (state.pools[id].lifetimes & lifetimes)) action(id);
}

void createOwnPools() {
    const auto variable = [](const char* name, int lifetimes, bool mayReturnNull) {
        return Mem_CreatePool(name, lifetimes, {.mayReturnNull = mayReturnNull});
    };
    state.tiny = Mem_CreatePool("tiny", Lifetime::Page, {.elementSize = tinySize, .perBlock = 100});
    state.small = Mem_CreatePool("small", Lifetime::Page, {.elementSize = smallSize, .perBlock = 30});
    state.transient = variable("transient variable", Lifetime::Page, false);
    state.persistent = variable("persistent variable", Lifetime::Persistent, false);
    state.quietTransient = variable("non-fatal variable", Lifetime::Page, true);
}

// Tools and tests use records without an engine around them.
void startWithoutLimit() {
    if (!state.started) Mem_Startup(-1, 0);
}

} // namespace

int Mem_Startup(int64_t budget, int64_t reserve) {
    if (budget == -1) budget = std::numeric_limits<int64_t>::max();
    if (budget < 1 || reserve < 0 || reserve >= budget) return Result::BadArgument;
    state.budget = budget;
    state.reserve = reserve;
    if (!std::exchange(state.started, true)) createOwnPools();
    return Result::Ok;
}

void Mem_FreeArenas() { state.arenas.releaseAll(); }

int Mem_CreatePool(const char* name, int lifetimes) { return Mem_CreatePool(name, lifetimes, {}); }

int Mem_CreatePool(const char*, int lifetimes, const PoolOptions& options) {
    startWithoutLimit();
    for (int id = 1; id < poolSlots; id++) {
        Pool& pool = state.pools[id];
        if (pool.inUse) continue;
        pool = {.inUse = true, .lifetimes = lifetimes, .options = options, .stride = strideOf(options.elementSize)};
        if (blockPerElement || !options.elementSize) pool.options.perBlock = 1;
        return id;
    }
    return 0;
}

int Mem_CreateRecordPool(const char* name, int lifetimes, size_t size, int perBlock, void (*destroy)(void*)) {
    // A module that registers again starts with an empty pool.
    for (int id = 1; id < poolSlots; id++)
        if (state.pools[id].name && !std::strcmp(state.pools[id].name, name)) Mem_DestroyPool(id);
    const int id = Mem_CreatePool(name, lifetimes, {.elementSize = size, .perBlock = perBlock, .destroy = destroy});
    state.pools[id].name = name;
    return id;
}

void* Mem_TakeRecord(int pool) {
    void* record = Mem_PoolAllocFixed(pool);
    if (!record) Eng_RaiseOutOfMemory();
    return record;
}

void* Mem_PoolAllocFixed(int id) {
    Pool* pool = livingPool(id);
    if (!pool) return nullptr;
    return takeFrom(*pool, pool->stride);
}

void* Mem_PoolAllocVar(int id, size_t size) {
    Pool* pool = livingPool(id);
    if (!pool) return nullptr;
    // The exact size, so that a step behind it is seen; only the start needs its alignment.
    size_t stride;
    if (__builtin_add_overflow(size, sizeof(ElementHeader), &stride)) stride = std::numeric_limits<size_t>::max();
    return takeFrom(*pool, stride);
}

void* Mem_Alloc(size_t size) {
    startWithoutLimit();
    if (size <= tinySize) return Mem_PoolAllocFixed(state.tiny);
    if (size <= smallSize) return Mem_PoolAllocFixed(state.small);
    return Mem_PoolAllocVar(state.transient, size);
}

void* Mem_Calloc(size_t count, size_t size) {
    const size_t bytes = checkedProduct(count, size);
    return std::memset(Mem_Alloc(bytes), 0, bytes);
}

void* Mem_Alloc2D(int rows, int columns, size_t elementSize) {
    const size_t rowBytes = checkedProduct(columns, elementSize);
    const size_t pointerBytes = (rows * sizeof(void*) + 15) / 16 * 16;
    const size_t cellBytes = checkedProduct(rows, rowBytes);
    char* memory = static_cast<char*>(Mem_Calloc(1, pointerBytes + cellBytes));
    for (int row = 0; row < rows; row++) reinterpret_cast<char**>(memory)[row] = memory + pointerBytes + row * rowBytes;
    return memory;
}

void* Mem_AllocPersistent(size_t size) {
    startWithoutLimit();
    return Mem_PoolAllocVar(state.persistent, size);
}

void* Mem_AllocNonFatal(size_t size) {
    startWithoutLimit();
    return Mem_PoolAllocVar(state.quietTransient, size);
}

void* Mem_Realloc(void* old, size_t size) {
    if (!old) return Mem_Alloc(size);
    const Block* block = (static_cast<ElementHeader*>(old) - 1)->block;
    const size_t oldSize = block->bytes - sizeof(Block) - sizeof(ElementHeader);
    const bool isTransient = state.pools[block->pool].lifetimes & Lifetime::Page;
    void* fresh = isTransient ? Mem_Alloc(size) : Mem_AllocPersistent(size);
    std::memcpy(fresh, old, std::min(oldSize, size));
    Mem_Free(old);
    return fresh;
}

bool Mem_IsPoolElement(const void* element) {
    return element && livingPool((static_cast<const ElementHeader*>(element) - 1)->block->pool);
}

void Mem_Free(void* element) {
    if (!element) return;
    ElementHeader* header = static_cast<ElementHeader*>(element) - 1;
    Block* block = header->block;
    Pool* pool = livingPool(block->pool);
    if (!pool || !pool->living) return;
    if (!block->firstFree) link(pool->blocksWithRoom, block, &Block::withRoom);
    header->nextFree = block->firstFree;
    block->firstFree = header;
    block->living--;
    pool->living--;
    if (!block->living && mayRelease(*pool)) releaseBlock(*pool, block);
}

void Mem_PoolFree(int pool, void* element) {
    if (livingPool(pool)) Mem_Free(element);
}

void Mem_ForEachElement(int id, const std::function<void(void*)>& visit) {
    Pool* pool = livingPool(id);
    if (!pool) return;
    struct Visit {
        Pool& pool;
        explicit Visit(Pool& visited) : pool(visited) { pool.isBeingVisited = true; }
        ~Visit() {
            pool.isBeingVisited = false;
            releaseEmptyBlocks(pool);
        }
    } blocksStay(*pool);
    for (Block* block = pool->blocks; block; block = block->all.next) {
        for (int i = 0; i < pool->options.perBlock; i++) {
            ElementHeader* element = elementAt(block, pool->stride, i);
            if (element->block == block) visit(element + 1);
        }
    }
}

void Mem_ResetPool(int id) {
    Pool* pool = livingPool(id);
    if (!pool) return;
    if (pool->options.destroy && pool->living) Mem_ForEachElement(id, pool->options.destroy);
    while (pool->blocks) releaseBlock(*pool, pool->blocks);
    pool->living = 0;
}

void Mem_DestroyPool(int id) {
    Mem_ResetPool(id);
    if (livingPool(id)) state.pools[id] = {};
}

void Mem_ResetKind(int lifetimes) { forPoolsOfKind(lifetimes, Mem_ResetPool); }

void Mem_DestroyKind(int lifetimes) { forPoolsOfKind(lifetimes, Mem_DestroyPool); }

void Mem_ReleaseFreeBlocks(int lifetimes) {
    forPoolsOfKind(lifetimes, [](int id) { releaseEmptyBlocks(state.pools[id]); });
}

void Mem_DestroyAll() {
    for (int id = 1; id < poolSlots; id++) Mem_DestroyPool(id);
    state.started = false;
}

int Mem_LiveCount(int id) {
    const Pool* pool = livingPool(id);
    return pool ? pool->living : 0;
}

int Mem_LiveCountOfKind(int lifetimes) {
    int count = 0;
    forPoolsOfKind(lifetimes, [&](int id) { count += state.pools[id].living; });
    return count;
}

bool Mem_BudgetLow() { return state.started && state.budget - usedBytes() <= state.reserve; }

bool Mem_CanAllocate(size_t size) {
    startWithoutLimit();
    if (int64_t(size) >= state.budget - usedBytes()) return false;
    void* probe = Mem_AllocNonFatal(size);
    Mem_Free(probe);
    return probe;
}
