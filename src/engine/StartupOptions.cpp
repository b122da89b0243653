/*
 * Keeps the start options in one array indexed by option number, filled from a constant table that
 * Eng_SetStartupDefaults copies back.
 */
#include "engine/StartupOptions.h"

#include "engine/Attributes.h"
#include "engine/EngineState.h"
#include "engine/RegionObject.h"

#include <array>

namespace {

// Taken from the last option, so one added behind it must replace it here. Numbers start at 1, and
// element 0 stays unused.
constexpr int optionCount = int(StartupOption::ProcessorMode);
using Options = std::array<int, optionCount + 1>;

constexpr Options defaults = [] {
    Options values{};
    values[int(StartupOption::MemoryBudget)] = 100 * 1024 * 1024;
    values[int(StartupOption::MemoryReserve)] = 50 * 1024;
    values[int(StartupOption::SpanCells)] = 60000;
    values[int(StartupOption::SpanLimit)] = 3200;
    values[int(StartupOption::OutlineForm)] = OutlineForm::Corners;
    return values;
}();

Options options = defaults;

} // namespace

int Eng_GetStartupOption(StartupOption option) { return options[int(option)]; }

int Eng_SetStartupOption(const AttrEntry& entry) {
    // An unknown number must not index the array; Att_Set gets an empty slot instead.
    const bool isKnown = entry.id >= 1 && entry.id <= optionCount;
    return Att_Set(entry, isKnown ? AttrSlot(&options[entry.id]) : AttrSlot(), Engine::Session);
}

void Eng_SetStartupDefaults() { options = defaults; }
