#pragma once

// What the engine is started with. Nothing here changes until it is started anew.

#include "engine/AttrEntry.h"

enum class StartupOption {
    MemoryBudget = 1, // bytes
    MemoryReserve,    // bytes; where less is left, line recognition takes no more work
    SpanCells,        // runs of ink that line recognition can hold at first
    SpanLimit,        // with fewer free ones, finished words give theirs back
    OutlineForm,      // of new objects
    ProcessorMode     // taken and without effect: there is one path for all processors
};

int Eng_GetStartupOption(StartupOption);
int Eng_SetStartupOption(const AttrEntry&);
void Eng_SetStartupDefaults();
