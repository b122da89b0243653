/*
 * Keeps one control record for the whole program and turns a stop request into RunCancelled, but
 * only while isGuarded is set.
 */
#include "engine/RunControl.h"

#include "engine/EngineErrors.h"
#include "engine/EngineState.h"
#include "engine/Interaction.h"

RunControl& Eng_RunControl() {
    static RunControl control{};
    return control;
}

void Eng_CheckCancel() {
    if (Eng_RunControl().isGuarded && Eng_StopRequested()) throw RunCancelled{};
}

void Eng_CheckCancelWithPoll() {
    Eng_Interact(Interaction::Progress);
    Eng_CheckCancel();
}
