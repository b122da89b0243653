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
    void (*interactionHook)(Interaction);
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

} // namespace

int Eng_GetState(State id) { return state.values[int(id)]; }

int Eng_SetState(State id, int value) {
    if (int(id) <= int(State::Flags) || int(id) > highestState) return Result::UnknownAttribute;
    int& slot = state.values[int(id)];
    if (isCounter(id))
        slot = value ? std::max(0, slot + value) : 0;
    else if (id == State::Progress)
        slot = value > 0 ? std::max(slot, value) : 0;
    else
        slot = value;
    return Result::Ok;
}

void Eng_SetFlags(int flags) { state.values[int(State::Flags)] |= flags; }

void Eng_ClearFlags(int flags) { state.values[int(State::Flags)] &= ~flags; }

void Eng_ResetState() { state.values = {}; }

bool Eng_StopRequested() { return Eng_GetState(State::Flags) & Engine::Stop; }

void Eng_SetInteractionHook(void (*hook)(Interaction)) { state.interactionHook = hook; }

void Eng_Interact(Interaction what) {
    const bool isAsked = Eng_GetParam(Param::HostPolls) && !Eng_GetState(State::ObjectAlone);
    if (state.interactionHook && (isAsked || what == Interaction::FatalError)) state.interactionHook(what);
}

void Eng_RaiseError(int code) {
    Eng_SetFlags(Engine::Failed);
    Eng_SetState(State::FatalCode, code);
    Eng_Interact(Interaction::FatalError);
    throw EngineFatalError{code};
}

void Eng_RaiseOutOfMemory() { Eng_RaiseError(Result::NoMemory); }
