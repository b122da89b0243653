#pragma once

// The engine's memory, from its start to its end.

#include "engine/ImagePools.h"
#include "engine/MemoryPools.h"

struct MemoryForTest {
    MemoryForTest() { Mem_Startup(-1, 0); }
    ~MemoryForTest() {
        Mem_DestroyLevelPools();
        Mem_DestroyAll();
    }
    MemoryForTest(const MemoryForTest&) = delete;
};
