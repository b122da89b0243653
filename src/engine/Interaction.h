#pragma once

// How the engine speaks to whoever drives it, in the middle of its work.

namespace Interaction {
enum { Progress = 1, Paused = 3, FatalError = 6 };
}

// Reports to the hook and lets it ask for a stop. Always returns; ask Eng_StopRequested afterwards.
void Eng_Interact(int what);

void Eng_SetInteractionHook(void (*hook)(int what)); // null: nobody listens
