#pragma once

// How the engine speaks to whoever drives it, in the middle of its work.

enum class Interaction { Progress = 1, WordSearch = 2, LowMemory = 4, NoCells = 5, FatalError = 6 };

// Reports to the hook and lets it ask for a stop. Always returns; ask Eng_StopRequested afterwards.
void Eng_Interact(Interaction);

// Asks the hook at each block of a text that is being prepared or written.
bool Eng_IsPageTextWanted();

void Eng_SetInteractionHook(void (*hook)(Interaction)); // null: nobody listens
