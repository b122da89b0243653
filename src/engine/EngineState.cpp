#include "engine/EngineState.h"

#include "engine/EngineResult.h"

#include <algorithm>
#include <array>

namespace {

constexpr int highestState = int(State::SolidCharacters);

std::array<int, highestState + 1> values{};

bool isCounter(State id) {
    switch (id) {
    case State::WordsTaken:
    case State::WordsFinished:
    case State::Characters:
    case State::SureCharacters:
    case State::Fonts:
    case State::Templates:
    case State::SolidCharacters: return true;
    default: return false;
    }
}

} // namespace

int Eng_GetState(State id) { return values[int(id)]; }

int Eng_SetState(State id, int value) {
    if (int(id) <= int(State::Flags) || int(id) > highestState) return Result::UnknownAttribute;
    int& slot = values[int(id)];
    if (isCounter(id))
        slot = value ? std::max(0, slot + value) : 0;
    else if (id == State::Progress)
        slot = value > 0 ? std::max(slot, value) : 0;
    else
        slot = value;
    return Result::Ok;
}

void Eng_SetFlags(int flags) { values[int(State::Flags)] |= flags; }

void Eng_ClearFlags(int flags) { values[int(State::Flags)] &= ~flags; }

void Eng_ResetState() { values = {}; }

bool Eng_StopRequested() { return Eng_GetState(State::Flags) & Engine::Stop; }
