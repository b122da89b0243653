#include "engine/Interaction.h"

#include "engine/EngineState.h"
#include "engine/Parameters.h"

namespace {
void (*listener)(Interaction) = nullptr;
}

void Eng_SetInteractionHook(void (*hook)(Interaction)) { listener = hook; }

void Eng_Interact(Interaction what) {
    const bool isAsked = Eng_GetParam(Param::HostPolls) && !Eng_GetState(State::ObjectAlone);
    if (listener && (isAsked || what == Interaction::FatalError)) listener(what);
}

bool Eng_IsPageTextWanted() {
    Eng_Interact(Interaction::Progress);
    return !(Eng_GetState(State::Flags) & Engine::DropText);
}
