#include "engine/EngineErrors.h"

#include "engine/EngineResult.h"
#include "engine/EngineState.h"
#include "engine/Interaction.h"

void Eng_RaiseError(int code) {
    Eng_SetFlags(Engine::Failed);
    Eng_SetState(State::FatalCode, code);
    Eng_Interact(Interaction::FatalError);
    throw EngineFatalError{code};
}

void Eng_RaiseOutOfMemory() { Eng_RaiseError(Result::NoMemory); }
