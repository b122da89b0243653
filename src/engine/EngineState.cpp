#include "engine/EngineState.h"

#include "engine/EngineErrors.h"
#include "engine/EngineResult.h"
#include "engine/Interaction.h"
#include "engine/Parameters.h"

#include <algorithm>
#include <array>

namespace {

constexpr int highestState = int(State::SolidCharacters);

struct EngineStateValues {
    std::array<int, highestState + 1> values;
    void (*interactionHook)(int);
};

EngineStateValues state{};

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

// A value above 0 names flags to set, one below 0 flags to clear; 0 clears them all.
int changedFlags(int flags, int value) {
    if (value > 0) return flags | value;
    return value < 0 ? flags & ~-value : 0;
}

} // namespace

int Eng_GetState(State id) { return state.values[int(id)]; }

int Eng_SetState(State id, int value) {
    if (int(id) < 1 || int(id) > highestState) return Result::UnknownAttribute;
    int& slot = state.values[int(id)];
    if (id == State::Flags)
        slot = changedFlags(slot, value);
    else if (isCounter(id))
        slot = value ? std::max(0, slot + value) : 0;
    else if (id == State::Progress)
        slot = value > 0 ? std::max(slot, value) : 0;
    else
        slot = value;
    return Result::Ok;
}

void Eng_ResetState() { state.values = {}; }

bool Eng_StopRequested() { return Eng_GetState(State::Flags) & Engine::Stop; }

void Eng_SetInteractionHook(void (*hook)(int)) { state.interactionHook = hook; }

void Eng_Interact(int what) {
    const bool isHeard = what == Interaction::FatalError || Eng_GetParam(Param::HostPolls);
    if (state.interactionHook && isHeard) state.interactionHook(what);
}

void Eng_RaiseError(int code) {
    Eng_SetState(State::Flags, Engine::Failed);
    Eng_SetState(State::FatalCode, code);
    Eng_Interact(Interaction::FatalError);
    throw EngineFatalError{code};
}

void Eng_RaiseOutOfMemory() { Eng_RaiseError(Result::NoMemory); }
