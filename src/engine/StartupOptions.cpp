#include "engine/StartupOptions.h"

#include "engine/Attributes.h"
#include "engine/EngineState.h"

#include <array>

namespace {

constexpr int optionCount = int(StartupOption::ProcessorMode);
constexpr std::array<int, optionCount + 1> defaults{0, 104857600, 51200, 60000, 3200, 1, 0};

std::array<int, optionCount + 1> options = defaults;

} // namespace

int Eng_GetStartupOption(StartupOption option) { return options[int(option)]; }

int Eng_SetStartupOption(const AttrEntry& entry) {
    const bool isKnown = entry.id >= 1 && entry.id <= optionCount;
    return Att_Set(entry, isKnown ? AttrSlot(&options[entry.id]) : AttrSlot(), Engine::Session);
}

void Eng_SetStartupDefaults() { options = defaults; }
