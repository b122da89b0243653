#include "engine/ImagePools.h"

#include "engine/EngineErrors.h"
#include "engine/Memory.h"
#include "engine/MemoryPools.h"
#include "imaging/ImageStorage.h"

#include <utility>
#include <vector>

namespace {

constexpr int levelCount = ImageLevel::Recognition + 1;
constexpr const char* poolNames[levelCount] = {"PPPerm", "PPAcq", "PPPage", "PPCall", "PPScratch", "PPRecog"};

struct ImagePoolState {
    int levels[levelCount]{};
    int current = 0;
    std::vector<int> pushed;
};

ImagePoolState state;

// Image tools run without an engine around them too.
void createWhenMissing() {
    if (!state.current) Mem_CreateLevelPools();
}

void dropPushedPools() {
    for (int pool : state.pushed) Mem_DestroyPool(pool);
    state.pushed.clear();
}

// Before any image is made.
[[maybe_unused]] const bool servesImages = (imageStorage() = {Mem_AllocCurrent, Mem_FreeCurrent}, true);

} // namespace

void Mem_CreateLevelPools() {
    if (state.current) return;
    for (int level = 0; level < levelCount; level++)
        state.levels[level] = Mem_CreatePool(poolNames[level], Lifetime::Page);
    state.current = state.levels[ImageLevel::Engine];
}

void Mem_DestroyLevelPools() {
    dropPushedPools();
    for (int pool : state.levels) Mem_DestroyPool(pool);
    state = {};
}

void* Mem_AllocCurrent(size_t size) {
    createWhenMissing();
    return Mem_PoolAllocVar(state.current, size);
}

void Mem_FreeCurrent(void* block) { Mem_Free(block); }

void Mem_SelectPoolLevel(int level, int* saved) {
    createWhenMissing();
    *saved = state.current;
    if (level >= 0 && level < levelCount) state.current = state.levels[level];
}

int Mem_GetCurrentPool() { return state.current; }

void Mem_SetCurrentPool(int pool) { state.current = pool; }

void Mem_PushStackPool(int* saved) {
    createWhenMissing();
    const int pool = Mem_CreatePool("PPSTACK", Lifetime::Page);
    if (!pool) Eng_RaiseOutOfMemory();
    state.pushed.push_back(pool);
    *saved = std::exchange(state.current, pool);
}

void Mem_PopStackPool(int saved) {
    if (!state.pushed.empty()) {
        Mem_DestroyPool(state.pushed.back());
        state.pushed.pop_back();
    }
    state.current = saved;
}

void Mem_ResetPoolLevel(int level) {
    if (level < 0 || level >= levelCount) return;
    if (level == ImageLevel::Recognition) return Mem_ResetPool(state.levels[level]);
    for (int shorter = level; shorter <= ImageLevel::Step; shorter++) Mem_ResetPool(state.levels[shorter]);
    dropPushedPools();
}

int Mem_LiveCountOfLevel(int level) { return Mem_LiveCount(state.levels[level]); }
