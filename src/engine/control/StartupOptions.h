#pragma once

// What the engine is started with. Nothing here changes until it is started anew.

#include "engine/control/AttrEntry.h"

enum class StartupOption { MemoryBudget = 1, MemoryReserve, SpanCells, SpanLimit, OutlineForm, ProcessorMode };

int Eng_GetStartupOption(StartupOption);
int Eng_SetStartupOption(const AttrEntry&);
void Eng_SetStartupDefaults();
