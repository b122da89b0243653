#pragma once

// The engine's memory, from its start to its end.

#include "engine/control/ImagePools.h"
#include "engine/control/MemoryPools.h"

struct MemoryForTest {
    MemoryForTest() { Mem_Startup(-1, 0); }
    ~MemoryForTest() {
        Mem_DestroyLevelPools();
        Mem_DestroyAll();
    }
    MemoryForTest(const MemoryForTest&) = delete;
};
